/*
 * Loads the skeleton and atlas of one pack through the installed skeleton runtime, and makes
 * animations from them. Loading goes from the file to the pack, then atlas, attachment loader and
 * skeleton data, each built with the help of the one before. The results stay in locals until all
 * have succeeded, so a failed load leaves the object as it was. The factory at the end turns a
 * path into a loaded object or null.
 */
#include "z4render/spine/Z4SpineData.h"

#include "z4/file/Z4FileUtils.h"
#include "z4render/spine/SimplePack.h"

using namespace mirel2d::skeleton;

namespace {

std::unique_ptr<Atlas> readAtlas(Runtime& runtime, const SimplePack& pack, const SimplePack::Entry& entry) {
    std::string buffer;
    const auto text = SimplePack::unpack(entry, buffer);
    if (!text)
        return nullptr;
    // Called with the name of an atlas page, which must be an entry of the same pack. The bytes
    // are copied into a string of their own because pageBuffer ends with the call; a missing page
    // gives an empty optional.
    return runtime.readAtlas(*text, [&pack](std::string_view name) {
        std::string pageBuffer;
        const SimplePack::Entry* page = pack.find(name);
        return std::optional<std::string>(page ? SimplePack::unpack(*page, pageBuffer) : std::nullopt);
    });
}

} // namespace

// A missing file becomes an empty buffer, which SimplePack::open refuses.
Z4FileData::Z4FileData(const char* path) : m_bytes(Z4FileUtils::GetFileData(path).value_or("")) {}

bool Z4SpineData::LoadSpineData(const char* path) {
    const Z4FileData file(path);
    const auto pack = SimplePack::open({file.getBuffer(), file.getSize()});
    if (!pack)
        return false;
    // A binary skeleton wins over a JSON one when the pack has both. The names need only contain
    // these parts, so "hero.atlas.txt" counts as an atlas.
    const SimplePack::Entry* binaryEntry = pack->findContaining(".skel");
    const SimplePack::Entry* skeletonEntry = binaryEntry ? binaryEntry : pack->findContaining(".json");
    const SimplePack::Entry* atlasEntry = pack->findContaining(".atlas");
    if (!skeletonEntry || !atlasEntry)
        return false;
    Runtime& runtime = Runtime::installed();

    std::string buffer;
    const auto skeletonBytes = SimplePack::unpack(*skeletonEntry, buffer);
    // A null at one step makes all later steps null, so a single check at the end is enough. The
    // skeleton bytes may point into buffer, which must not be reused for the atlas.
    auto atlas = skeletonBytes ? readAtlas(runtime, *pack, *atlasEntry) : nullptr;
    auto loader = atlas ? runtime.makeAttachmentLoader(*atlas) : nullptr;
    auto data = loader ? runtime.readSkeleton(*skeletonBytes, binaryEntry != nullptr, 1, *loader) : nullptr;
    if (!data)
        return false;
    // Replaces the old objects in the order in which the destructor disposes of them: skeleton
    // data, atlas, loader.
    m_skeletonData = std::move(data);
    m_atlas = std::move(atlas);
    m_attachmentLoader = std::move(loader);
    // Copies the names, since the entries point into file, which ends with this function.
    m_skeletonFileName = skeletonEntry->name;
    m_atlasFileName = atlasEntry->name;
    return true;
}

std::unique_ptr<SkeletonAnimation> Z4SpineData::makeAnimation() const {
    return m_skeletonData ? Runtime::installed().makeAnimation(*m_skeletonData) : nullptr;
}

Z4ResObj* Z4SpineResObjFactory::onNew(const char* path) {
    Z4SpineData* data = Z4DynamicAlloc<Z4SpineData>::s_pfnAllocator();
    // The object is handed out only once it is loaded; otherwise it goes to onCleanup.
    if (data && data->LoadSpineData(path))
        return data;
    onCleanup(data);
    return nullptr;
}
