/*
 * Fetches a patch document and turns it into versions with the full addresses of their archives.
 * HttpLoadPatchFileInfo does the transfer and passes the text to LoadJson, which reads one entry
 * at a time through readVersion; one incomplete entry makes the whole load fail.
 */
#include "flow/patch/CPatchInfo.h"

#include "Z4String.h"
#include "flow/patch/cJSONScriptLoader.h"
#include "net/HttpTransfer.h"

namespace {

constexpr int kDocumentAttempts = 4;
constexpr std::size_t kShortestDocument = 3;

} // namespace

bool CPatchInfo::HttpLoadPatchFileInfo(const std::function<bool()>& isCancelled) {
    const HttpTransfer transfer{.address = m_address, .isCancelled = isCancelled};
    std::string text;
    HttpTransfer::Result result;
    // Only a failed transfer is tried again; any other outcome ends the loop.
    for (int attempt = 0; attempt < kDocumentAttempts && result.outcome == HttpTransfer::Outcome::Failed; ++attempt)
        result = transfer.runInto(text);
    // Can only turn true into false: a doubtful address stays doubtful, however the document was
    // fetched.
    m_authentic &= result.authentic;
    if (result.done() && LoadJson(text))
        return true;
    m_cause = !result.done()         ? result.cause
              : m_document.isValid() ? "a version lacks its \"Version\" or \"File\", or a file its \"FileName\""
                                     : "no JSON near " + cJSONObject::placeOfMistake(text);
    return false;
}

bool CPatchInfo::LoadJson(const std::string& text) {
    m_versions.clear();
    // Even "{}" is too short with its two characters.
    if (text.size() < kShortestDocument || !m_document.parse(text))
        return false;

    Z4String baseAddress;
    m_document.getParamString("UpdateBaseURL_AND", baseAddress);
    // Lets a document place its archives relative to its own address.
    baseAddress.Replace("##CURPATH##", _getURLPath(m_address));

    cJSONObject list;
    cJSONObject entry;
    m_document.getParamObject("UpdateFileList", list);
    while (list.getNextElement(entry)) {
        if (!readVersion(entry, baseAddress))
            return false;
    }
    return true;
}

bool CPatchInfo::readVersion(const cJSONObject& entry, const std::string& baseAddress) {
    PATCHFILE_LIST version;
    if (!entry.getParamInt("Version", version.version))
        return false;

    cJSONObject files;
    if (!entry.getParamObject("File", files) || files.getArraySize() < 0)
        return false;
    cJSONObject file;
    while (files.getNextElement(file)) {
        std::string name;
        if (!file.getParamString("FileName", name))
            return false;
        PATCHFILE_LIST::Archive& archive = version.archives.emplace_back();
        // "a.zip?v=2" gives the name "a.zip", while the address keeps the query. Without a
        // question mark the whole name stays.
        archive.name = name.substr(0, name.find('?'));
        archive.address = baseAddress + name;
        file.getParamInt64("size", archive.statedSize);
    }
    // Added only when complete, but versions read before a bad entry remain, so callers must heed
    // the result.
    m_versions.push_back(std::move(version));
    return true;
}
