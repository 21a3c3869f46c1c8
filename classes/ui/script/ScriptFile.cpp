#include "ui/script/ScriptFile.h"

#include "flow/patch/PatchFolder.h"
#include "mirel2d/base/Log.h"
#include "z4/file/Z4FileUtils.h"

std::optional<std::string> readScriptFile(Utf8View path) {
    if (path.starts_with('/') || path.find("..") != path.npos)
        return std::nullopt;
    // To be without a script is normal, and no reason for a message box, so a file is only read when it was found.
    const auto read = [](const std::string& file) {
        return file.empty() ? std::nullopt : Z4FileUtils::GetFileData(file);
    };
    const std::string packaged = Z4FileUtils::FindFileBySearchPath(path, false);
    const std::string found = Z4FileUtils::FindFileBySearchPath(path);
    if (found == packaged)
        return read(packaged);
    std::optional<std::string> patched = read(found);
    if (patched && PatchFolder(Z4FileUtils::GetCDNDataPath()).mayRun(found, *patched))
        return patched;
    mirel2d::log("%s does not run: it came over a connection that anybody can change", found.c_str());
    return read(packaged);
}
