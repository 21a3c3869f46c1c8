/*
 * Fetches a JSON document and parses it on a worker thread, which publishes the final state only
 * once the document is complete, so that the owner can poll without a lock.
 */
#include "flow/patch/cJSONScriptLoader.h"

#include "net/HttpTransfer.h"

namespace {

constexpr int kScriptStallSeconds = 30;

} // namespace

std::string _getURLPath(const std::string& address) {
    // The query goes first, as a slash in it would count as the last one: "a/b?c=d/e" gives "a".
    const std::string withoutQuery = address.substr(0, address.find('?'));
    return withoutQuery.substr(0, withoutQuery.rfind('/'));
}

bool cJSONScript::load(std::function<bool()> isCancelled) {
    const HttpTransfer transfer{
        .address = m_address, .stallSeconds = kScriptStallSeconds, .isCancelled = std::move(isCancelled)};
    std::string text;
    const HttpTransfer::Result result = transfer.runInto(text);
    m_authentic = result.authentic;
    if (result.done() && parse(text))
        return true;
    m_cause = result.done() ? "no JSON near " + placeOfMistake(text) : result.cause;
    return false;
}

cJSONScriptLoader::~cJSONScriptLoader() {
    // Set before the join, so that a running fetch can stop early.
    m_cancelled = true;
    Join();
}

void cJSONScriptLoader::startLoad(std::string address) {
    if (m_state != State::Idle)
        return;
    m_state = State::Loading;
    m_script.setURL(std::move(address));
    CreateThread();
}

int cJSONScriptLoader::ThreadProc(void*) {
    m_state = m_script.load([this] { return m_cancelled.load(); }) ? State::Loaded : State::Failed;
    return 0;
}
