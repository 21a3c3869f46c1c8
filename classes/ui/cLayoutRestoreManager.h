#pragma once

#include <memory>
#include <utility>

#include "cSingleton.h"

/// How a layout is applied again.
class cLayoutRestoreProcess {
public:
    virtual ~cLayoutRestoreProcess() = default;
};

/// Applies the screens' layouts again when the screen's size has changed. Not built yet: no layout registers.
class cLayoutRestoreManager : public cSingleton<cLayoutRestoreManager> {
public:
    virtual ~cLayoutRestoreManager() = default;

    void init(std::unique_ptr<cLayoutRestoreProcess> process) { m_process = std::move(process); }
    virtual void LayoutRestore() {}

private:
    std::unique_ptr<cLayoutRestoreProcess> m_process;
};
