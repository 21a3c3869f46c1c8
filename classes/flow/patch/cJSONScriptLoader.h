#pragma once

#include "cJSONObject.h"
#include "mirel2d/base/Ref.h"
#include "z4/system/Z4Thread.h"

#include <atomic>
#include <functional>
#include <string>

/// The folder of a web address: what stands before its last slash, the query left aside.
std::string _getURLPath(const std::string& address);

/// A JSON document on the web.
class cJSONScript : public cJSONObject {
public:
    const std::string& getURL() const { return m_address; }
    void setURL(std::string address) { m_address = std::move(address); }
    std::string getPath() const { return _getURLPath(m_address); }

    /// Fetches and parses it, in one try. Blocks.
    bool load(std::function<bool()> isCancelled = {});
    /// See HttpTransfer::Result.
    bool isAuthentic() const { return m_authentic; }
    /// Why the last `load` failed, for the log.
    const std::string& cause() const { return m_cause; }

private:
    std::string m_address;
    std::string m_cause;
    bool m_authentic = false;
};

/// Loads one cJSONScript on a thread of its own; the owner polls the state. Letting go of it cancels the fetch.
class cJSONScriptLoader : public mirel2d::Ref, private Z4Thread {
public:
    enum class State { Idle, Loading, Loaded, Failed };

    static cJSONScriptLoader* create() { return mirel2d::makeAutoreleased<cJSONScriptLoader>(); }
    ~cJSONScriptLoader() override;

    /// Does nothing the second time.
    void startLoad(std::string address);
    State getState() const { return m_state; }
    /// The worker's own until the state is `Loaded`.
    const cJSONScript& getJSONScript() const { return m_script; }

private:
    int ThreadProc(void*) override;

    cJSONScript m_script;
    std::atomic<State> m_state = State::Idle;
    std::atomic<bool> m_cancelled = false;
};
