#pragma once

#include "tests/support/TempDir.h"
#include "z4/anim/Z4Sprite.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4/file/Z4FileUtils.h"

#include <string_view>

/// A folder on the search paths, for animation files that are written in the test itself.
class ArtFiles : public TempDir {
public:
    static constexpr const char* kPath = "spr/test.z4spr";

    ArtFiles() { Z4FileUtils::AddSearchPath(path()); }
    ~ArtFiles() { Z4FileUtils::RemoveSearchPath(path()); }

    Z4Ptr<Z4Sprite> load(std::string_view text) const {
        write(kPath, text);
        return Z4Ptr<Z4Sprite>(Z4Sprite::Sprite(kPath));
    }
};
