#pragma once

#include "mirel2d/skeleton/Skeleton.h"
#include "z4/res/Z4ResObj.h"

#include <memory>
#include <string>

/// A whole file in memory; empty when the file is missing.
class Z4FileData : public Z4ResObj {
public:
    explicit Z4FileData(const char* path);

    const char* getBuffer() const { return m_bytes.data(); }
    std::size_t getSize() const { return m_bytes.size(); }

private:
    std::string m_bytes;
};

/// How objects of a class are made; replace the allocator to have a subclass made.
template <class T>
struct Z4DynamicAlloc {
    static T* DefaultAlloc() { return new T; }
    static inline T* (*s_pfnAllocator)() = &DefaultAlloc;
};

/// The skeleton data and atlas of one pack, shared by all spine nodes that show it.
class Z4SpineData : public Z4ResObj {
public:
    static constexpr Z4ResKind kResKind = 0x8FFF0001;

    /// False, with nothing changed, unless the pack holds a skeleton and an atlas that the runtime can read.
    bool LoadSpineData(const char* path);

    /// Null until a pack is loaded.
    const mirel2d::skeleton::SkeletonData* getSkeletonData() const { return m_skeletonData.get(); }
    /// A skeleton of its own for one node, which must not outlive this object; null until a pack is loaded.
    std::unique_ptr<mirel2d::skeleton::SkeletonAnimation> makeAnimation() const;
    const std::string& getSkeletonFileName() const { return m_skeletonFileName; }
    const std::string& getAtlasFileName() const { return m_atlasFileName; }

private:
    // Disposed of from the last to the first.
    std::unique_ptr<mirel2d::skeleton::AttachmentLoader> m_attachmentLoader;
    std::unique_ptr<mirel2d::skeleton::Atlas> m_atlas;
    std::unique_ptr<mirel2d::skeleton::SkeletonData> m_skeletonData;
    std::string m_skeletonFileName;
    std::string m_atlasFileName;
};

class Z4SpineResObjFactory : public Z4ResObjFactory {
public:
    Z4ResObj* onNew(const char* path) override;
};
