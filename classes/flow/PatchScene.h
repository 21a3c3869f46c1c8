#pragma once

#include "dispatch/Registrations.h"
#include "flow/cSceneBase.h"

#include <cstdint>
#include <memory>
#include <string>

class CPatchInfo;
class CUi_Gage;
class PatchManager;
class cJSONObject;
class cJSONScriptLoader;

/// Between the intro and the sign-in: configuration, the SDK's session, free storage, the patch, the servers'
/// state, and at last the static data and the other scenes. Whatever fails leads back to the intro, which tries
/// again.
class PatchScene : public cSceneBase {
public:
    PatchScene();
    ~PatchScene() override;

    bool init() override;
    void StartScene() override;
    void EndScene() override;
    void onExit() override;
    void UpdateScene(float) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

    /// Asks for the SDK's session, or, once there is one, for the free storage.
    void CheckPreProcess();
    void DoneGetStorageFreeSpaceByMega(int megabytes);

    /// Whether a thread is fetching or unpacking for it.
    bool isWorking() const;
    /// "585 KByte", "0.6 MB".
    static std::string sizeText(std::int64_t bytes);

private:
    void OnLoadPreConfig();
    void UpdateLoadGameConfig(float);
    void readGameConfig(const cJSONObject& config);

    void askToDownload();
    void StartPatch(mirel2d::Ref*);
    void showDownload();
    void showUnpacking();
    const CPatchInfo* serverState() const;

    void EndPatch();
    void ZeviPackageDownload();
    void ZeviPatchStart();
    void DoneLoading();

    void showState(const std::string& text);
    void moveGauge(float ratio, float seconds);

    mirel2d::RefPtr<cJSONScriptLoader> m_configLoader;
    std::unique_ptr<PatchManager> m_patcher;
    CUi_Gage* m_gauge = nullptr;
    std::int64_t m_launchMillis = 0;
    bool m_askedToDownload = false;
    int m_dots = 0;
    Registrations m_listening{this};
};
