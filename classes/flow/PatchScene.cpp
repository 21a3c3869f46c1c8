/*
 * Takes the game from the intro to the login scene by way of the configuration, the patches and
 * the questions about a newer program. StartScene() loads the configuration, and
 * UpdateLoadGameConfig() polls it and may load it again for another zone.
 * DoneGetStorageFreeSpaceByMega() then makes the patcher, whose state UpdateScene() polls and
 * turns into texts, gauge and questions. EndPatch() weighs maintenance and updates before
 * ZeviPatchStart() leads on. Failures of the configuration or the patch end in a question that
 * leads back to the intro.
 */
#include "flow/PatchScene.h"

#include "JavaBridge.h"
#include "SingletonPack.h"
#include "cUrlLink.h"
#include "dispatch/Notifications.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ConnectionHandlers.h"
#include "flow/QuarvelinMgr.h"
#include "flow/QuarvelinSLoginFrame.h"
#include "flow/cSceneManager.h"
#include "flow/cZoneManager.h"
#include "flow/patch/PatchManager.h"
#include "flow/patch/PatchTrial.h"
#include "flow/patch/cJSONScriptLoader.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Log.h"
#include "net/NetworkManager.h"
#include "ranking/notices/CheckTimeNoticePopup.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/widgets/CUi_Gage.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/res/Z4ResManager.h"

#include <array>

using namespace mirel2d;

namespace {

constexpr const char* kPatchArt = "spr/patch_new.z4spr";
constexpr const char* kBoxArt = "spr/basic_popup.z4spr";
constexpr float kConfigPollSeconds = 0.01f;
constexpr float kPatchPollSeconds = 0.1f;
constexpr float kDownloadGlideSeconds = 0.3f;
constexpr float kUnpackGlideSeconds = 0.2f;
constexpr float kUpToDateSeconds = 0.3f;
constexpr float kLoadingSeconds = 0.5f;
/// The login scene comes no sooner after the launch.
constexpr std::int64_t kShortestStartMillis = 3900;
constexpr std::int64_t kMegabyte = 1 << 20;
// Whole megabytes, rounded down, to compare with the free storage, which is also given in
// megabytes.
constexpr int kNeededMegabytes = PatchFolder::kLeftFree / kMegabyte;
constexpr int kSdkTimeOutSeconds = 15;
constexpr int kUsualPatchWorkers = 2;

/// While one lives, art comes from the files of the program. A patch that took the buttons from this scene's
/// questions would keep out all that follow.
class OwnArt {
public:
    // m_hadPatches is initialized before this body runs, so it still sees the path that is cleared
    // here.
    OwnArt() {
        Z4FileUtils::SetDownloadedCachePath("");
        // The box art is forgotten on the way in and again on the way out, so that a copy loaded
        // from one place does not serve for the other.
        Z4ResManager::Singleton()->Forget(kBoxArt);
    }
    OwnArt(const OwnArt&) = delete;
    ~OwnArt() {
        // Without a patch path at the start there is none to put back, and it stays empty.
        if (m_hadPatches)
            Z4FileUtils::SetDownloadedCachePath(Z4FileUtils::GetCDNDataPath());
        Z4ResManager::Singleton()->Forget(kBoxArt);
    }

private:
    const bool m_hadPatches = Z4FileUtils::HasDownloadedCachePath();
};

void ask(const char* textId, eCommonPopupBtn buttons, const BoxAnswer& yes, const BoxAnswer& no) {
    // Has to live until the question has been built, as its art is loaded meanwhile.
    const OwnArt art;
    MsgInterfaceMgr()->ShowQuestion(textId, buttons, yes, no);
}

BoxAnswer backToIntro() {
    return {GetSceneMgr(), &cSceneManager::ZeviGameMoveIntro};
}

// Both answers lead to the intro, so there is no staying in a scene that cannot go on.
void failToIntro(const char* textId) {
    ask(textId, eCommonPopupBtn::Confirm, backToIntro(), backToIntro());
}

void UpdateQuarvelinSConfig(const cJSONObject& config) {
    std::string gameCode;
    std::string zone;
    int useLog = 0;
    config.getParamString("GameCode", gameCode);
    config.getParamString("KWSZone", zone);
    config.getParamInt("KWSLog", useLog);

    QuarvelinMgr& sdk = *KWMgr();
    sdk.setGameCode(gameCode);
    sdk.setHttpTimeOutSec(kSdkTimeOutSeconds);
    sdk.setMarket("googleplay");
    sdk.setZone(zone);
    sdk.setUseLog(useLog != 0);
}

/// True while the servers are under maintenance.
bool readServerState(const cJSONObject& state) {
    cZoneManager::sharedClass()->setServerList(state);
    // The notice is emptied before it is filled, so nothing remains of an earlier one.
    CheckTimeNotice& notice = Spec()->checkTimeNotice = {};
    state.getParamString("ServerCheckTime", notice.time);
    state.getParamString("ServerCheckMent", notice.message);
    int check = 0;
    state.getParamInt("ServerCheck_AOS", check);
    // Only 1 means maintenance; 0 or 2 lets the player in.
    return check == 1;
}

} // namespace

// Constructor and destructor are defined here, where PatchManager is a complete type, as the
// unique_ptr needs that to delete it.
PatchScene::PatchScene() = default;
PatchScene::~PatchScene() = default;

bool PatchScene::init() {
    if (!cSceneBase::init())
        return false;
    // ZeviPatchStart() measures from here. The monotonic clock is not disturbed if the device's
    // time is set meanwhile.
    m_launchMillis = Clock::monotonicMillis();
    setBG(addScreenLayer(kPatchArt, "recon"));
    Node* place = getBG()->getControl("<layer>gauge");
    // The gauge is optional: without its place in the layer or its art m_gauge stays unset, and
    // moveGauge() does nothing.
    if (auto* gauge = CUi_Gage::NewObj(); place && gauge->initMultiSceneWithFile(kPatchArt, "gauge")) {
        m_gauge = gauge;
        m_gauge->CreateObj(0);
        place->addChild(m_gauge);
    }
    return true;
}

void PatchScene::StartScene() {
    showState(tableText("ui01680"));
    moveGauge(0, 0);
    m_listening.notification(Notification::kStartPatch, &PatchScene::StartPatch);
    // Without a network the scene stops here, and loading does not begin.
    if (GameSystem()->CheckNetworkStateType1())
        OnLoadPreConfig();
}

void PatchScene::EndScene() {
    m_listening.clear();
    // The polls use the loader and the patcher without a check, so they have to end before both
    // are released.
    unscheduleAllCallbacks();
    m_configLoader.reset();
    m_patcher.reset();
}

void PatchScene::onExit() {
    cSceneBase::onExit();
    // Relies on the scene manager already naming the next scene here. On a way to a scene before
    // the login the trial is left as it is.
    if (GetSceneMgr()->getCurSceneEnum() >= SCENE_LOGIN)
        PatchTrial::end();
}

void PatchScene::onKeyReleased(KeyCode key, Event*) {
    if (isOwnBackKey(key))
        MsgInterfaceMgr()->ShowEndPopup();
}

bool PatchScene::isWorking() const {
    if (m_configLoader && m_configLoader->getState() == cJSONScriptLoader::State::Loading)
        return true;
    return m_patcher && m_patcher->isWorking();
}

// The configuration

void PatchScene::OnLoadPreConfig() {
    // Replaces the loader of an earlier round, and with it the script that the round's config
    // refers to.
    m_configLoader = makeRef<cJSONScriptLoader>();
    m_configLoader->startLoad(cZoneManager::sharedClass()->getGameConfigURL());
    schedule(&PatchScene::UpdateLoadGameConfig, kConfigPollSeconds);
}

void PatchScene::UpdateLoadGameConfig(float) {
    const cJSONScriptLoader::State state = m_configLoader->getState();
    if (state == cJSONScriptLoader::State::Loading)
        return;
    // Comes before the result is handled, because OnLoadPreConfig() below schedules the same
    // callback again; unscheduling later would stop the new round.
    unschedule(&PatchScene::UpdateLoadGameConfig);
    const cJSONScript& config = m_configLoader->getJSONScript();
    if (state == cJSONScriptLoader::State::Failed) {
        log("%s: %s", config.getURL().c_str(), config.cause().c_str());
        return failToIntro("patcherror0001");
    }
    // When the check says that the zone has changed, the values of this configuration are not
    // used. The patch folder follows the new zone, and loading starts over with the URL that the
    // zone manager then gives.
    if (cZoneManager& zone = *cZoneManager::sharedClass();
        zone.checkReal2QAConfigTrans(config, config.isAuthentic())) {
        Z4FileUtils::updateCDNDataPath(zone.getPatchFolder());
        PatchTrial::begin();
        return OnLoadPreConfig();
    }
    readGameConfig(config);
    CheckPreProcess();
}

void PatchScene::readGameConfig(const cJSONObject& config) {
    GameConfigValues& values = GameSystem()->GetGameConfig();
    config.getParamString("PackageDownloadURL_AOS", values.packageDownloadUrl);
    config.getParamInt("CompulsoryPatchVersion_AOS", values.compulsoryPatchVersion);
    config.getParamInt("EncouragePatchVersion_AOS", values.encouragePatchVersion);
    config.getParamInt("ShowNotice", values.showNotice);
    // The values belong to GameSystem and outlive this scene, so one from an earlier visit could
    // otherwise remain.
    if (!config.getParamInt("CheckNineServer", values.checkNineServer))
        values.checkNineServer = 0;
    UpdateQuarvelinSConfig(config);

    if (const cZoneManager& zone = *cZoneManager::sharedClass(); zone.checkTestZone()) {
        // For zone "X" and version 1.2.3 this reads "X_v1.2.3".
        GameSystemMgr::SetFontString(getBG(), "<text>vesion",
                                     formatText("%s_v%d.%d.%d", zone.getZoneString(), ClientVersion::kMajor,
                                                ClientVersion::kMinor, ClientVersion::kPatch));
    }
}

// Patching needs a session of the SDK first. It then starts from DoneGetStorageFreeSpaceByMega(),
// which takes the free megabytes.
void PatchScene::CheckPreProcess() {
    debugLog("PatchScene::CheckPreProcess()");
    if (KWMgr()->hasSession())
        JGetStorageFreeSpaceByMega(Z4FileUtils::GetCDNDataPath());
    else
        GetQuarvelinSLoginFrame()->OnInitialize();
}

// The patch

void PatchScene::DoneGetStorageFreeSpaceByMega(int megabytes) {
    // Downloads that wait for more room must not keep out the start that unpacks them.
    const std::int64_t waiting = PatchFolder(Z4FileUtils::GetCDNDataPath()).downloadedBytes() / kMegabyte;
    // If 500 MB were needed, 300 free and 250 waiting would do, but 300 and 100 would not. Once
    // the player has been asked, the check is skipped for one pass; clearing the flag here lets
    // the new patcher ask again.
    if (!std::exchange(m_askedToDownload, false) && megabytes + waiting < kNeededMegabytes) {
        log("the start goes no further: %d MB of storage are free, and %d are needed", megabytes, kNeededMegabytes);
        return showState(tableText("IDSM_STORAGE_SHORT", kNeededMegabytes));
    }
    getRoot()->stopAllActions(); // the way on from a patcher that has ended, and goes now
    const cZoneManager& zone = *cZoneManager::sharedClass();
    m_patcher = std::make_unique<PatchManager>(Z4FileUtils::GetCDNDataPath());
    for (const std::string& document : {zone.getServerStateURL(), zone.getPatchURL()})
        m_patcher->AddPatch(document, zone.isBaseURLAuthentic());
    m_patcher->GetPatchInfo();
    schedule(&PatchScene::UpdateScene, kPatchPollSeconds);
}

// Runs every tenth of a second. Final states stop the poll, while the others return and are looked
// at again next time.
void PatchScene::UpdateScene(float) {
    const auto stop = [this] { unschedule(&PatchScene::UpdateScene); };
    if (!GameSystem()->CheckNetworkStateType1())
        return stop();

    switch (const PatchState state = m_patcher->state()) {
    case PatchState::Created:
    case PatchState::ReadingInfo:
        return showState(tableText("ui01680"));
    case PatchState::Agreed:
        return showState({});
    case PatchState::NeedsDownload:
        return askToDownload();
    case PatchState::Downloading:
        return showDownload();
    case PatchState::Unpacking:
        return showUnpacking();
    case PatchState::Waiting:
        return showState(tableText("IDSM_PATCH_ELSEWHERE"));
    case PatchState::Done:
    case PatchState::NothingToDo:
        stop();
        showState(tableText("ui01730"));
        moveGauge(1, kUnpackGlideSeconds);
        // The gauge needs 0.2 seconds to fill, so it is full before EndPatch() runs after 0.3.
        return after(kUpToDateSeconds, [this] { EndPatch(); });
    case PatchState::Failed:
    case PatchState::UnpackFailed:
        stop();
        showState({});
        return failToIntro(state == PatchState::Failed ? "patcherror0001" : "patcherror0002");
    case PatchState::NoRoom:
        stop();
        // The division rounds down, hence the 1: 300 KB missing reads as 1 MB and 5.2 MB as 6, so
        // the text does not ask for 0 MB or too little.
        return showState(tableText("IDSM_STORAGE_SHORT", m_patcher->missingBytes() / kMegabyte + 1));
    }
}

// Picks the unit by size and cuts off the remainder of whole units: 500 gives "500 Byte", 3000
// gives "2 KByte", 614400 gives "0.6 MB" and 10485760 gives "10 MB".
std::string PatchScene::sizeText(std::int64_t bytes) {
    constexpr std::int64_t kKilo = 1024;
    constexpr std::int64_t kWholeMegabytesFrom = 2024 * kKilo;
    const std::int64_t kilobytes = bytes / kKilo;
    if (bytes < kKilo)
        return formatText("%lld Byte", bytes);
    if (bytes < kKilo * kKilo / 2)
        return formatText("%lld KByte", kilobytes);
    if (bytes < kWholeMegabytesFrom)
        return formatText("%1.1f MB", static_cast<double>(kilobytes) / kKilo);
    return formatText("%lld MB", bytes / (kKilo * kKilo));
}

void PatchScene::askToDownload() {
    // The poll comes here again and again while the player thinks, and the flag keeps it to one
    // question.
    if (std::exchange(m_askedToDownload, true))
        return;
    showState({});
    const std::string question = tableText("IDSM_PATCH_DOWN_MSG", sizeText(m_patcher->statedSize()));
    auto* handler = PatchStartHandler::CreateHandler();
    const OwnArt art;
    GameSystem()->ShowMessageBoxCText(this, question, kTagMessageBox, eCommonPopupKind::Basic,
                                      eCommonPopupBtn::Confirm, handler->yes(), handler->no());
}

// The result belongs to the patcher and must not be used once m_patcher is reset. Without a
// patcher it is null.
const CPatchInfo* PatchScene::serverState() const {
    return m_patcher ? m_patcher->GetPatchInfo(cZoneManager::sharedClass()->getServerStateURL()) : nullptr;
}

void PatchScene::StartPatch(Ref*) {
    // The notification may arrive when the patcher is gone or already further on. serverState()
    // has to be asked first, as it covers the missing patcher.
    if (!serverState() || m_patcher->state() != PatchState::NeedsDownload)
        return;
    PatchTrial::end(); // the next files are on their way, which may take hours
    int sideBySide = 0;
    int workers = kUsualPatchWorkers;
    serverState()->document().getParamInt("PATCHTHREAD", sideBySide);
    serverState()->document().getParamInt("PATCHTHREADCOUNT", workers);
    // Both values must agree: a flag of 1 with a count of 4 starts four workers, while a flag of 0
    // or a count of 0 takes the plain way.
    if (sideBySide != 0 && workers > 0)
        m_patcher->PatchItEX(workers);
    else
        m_patcher->PatchIt();
}

void PatchScene::showDownload() {
    const DOWNLOADINFO& progress = m_patcher->progress();
    const float ratio = progress.ratio();
    const int total = progress.m_TotalFileCount;
    // The count of files is shown from 1 and capped: with three files, 0 reads as 1/3, and both 2
    // and 3 read as 3/3.
    showState(formatText("%s(%3.2f%%) (%d/%d)", tableText("ui01710"), ratio * 100,
                         std::min(progress.m_CurrentFileCount + 1, total), total));
    // A ratio below the gauge's value means that another archive has begun. The gauge then jumps
    // back, say from 1 to 0.02, instead of gliding backwards.
    const bool nextArchive = m_gauge && ratio < m_gauge->GetGageValue();
    moveGauge(ratio, nextArchive ? 0 : kDownloadGlideSeconds);
}

void PatchScene::showUnpacking() {
    static constexpr std::array kFormats{"%s    ", "%s.   ", "%s..  ", "%s...."};
    showState(formatText(kFormats[m_dots], tableText("ui01720")));
    // Steps through 0, 1, 2, 3 and back to 0, one per poll, so the index stays within the formats.
    // These add four characters each, which keeps the text at one length.
    m_dots = (m_dots + 1) % static_cast<int>(kFormats.size());
    moveGauge(1, kUnpackGlideSeconds);
}

// The way on

void PatchScene::EndPatch() {
    Z4FileUtils::ClearSearchPath();
    // NothingToDo brings no new files, so it starts no trial.
    if (m_patcher->state() == PatchState::Done)
        PatchTrial::begin();
    // Has to be read before the reset below, since the document goes with the patcher.
    const bool underMaintenance = serverState() && readServerState(serverState()->document());
    m_patcher.reset();

    const GameConfigValues& config = GameSystem()->GetGameConfig();
    const BoxAnswer update{this, &PatchScene::ZeviPackageDownload};
    // The first case that holds wins: maintenance hides both updates, and a compulsory update
    // hides the encouraged one.
    if (underMaintenance)
        GameSystem()->ShowPopup(CheckTimeNoticePopup::createPopup(Spec()->checkTimeNotice), kTagMessageBox);
    else if (config.compulsoryPatchVersion >= ClientVersion::kNumber)
        ask("IDSM_FORCE_UPDATE", eCommonPopupBtn::YesNo, update, backToIntro());
    else if (config.encouragePatchVersion >= ClientVersion::kNumber)
        ask("IDSM_SELECT_UPDATE", eCommonPopupBtn::YesNo, update, {this, &PatchScene::ZeviPatchStart});
    else
        ZeviPatchStart();
}

void PatchScene::ZeviPackageDownload() {
    GetSceneMgr()->ZeviGameMoveIntro(); // first, as the notice of a missing browser would go with this scene
    cUrlLink::UrlLink(GameSystem()->GetGameConfig().packageDownloadUrl);
}

void PatchScene::ZeviPatchStart() {
    showState(tableText("ui01770"));
    moveGauge(0, 0);
    const std::int64_t millisLeft = kShortestStartMillis - (Clock::monotonicMillis() - m_launchMillis);
    // After a long download the difference is negative and counts as 0, which leaves the half
    // second of kLoadingSeconds.
    const std::int64_t wholeSecondsLeft = std::max<std::int64_t>(millisLeft, 0) / 1000;
    after(static_cast<float>(wholeSecondsLeft) + kLoadingSeconds, [this] { DoneLoading(); });
}

void PatchScene::DoneLoading() {
    // Loaded this late because the patch has to be finished first.
    Spec()->LoadSpec();
    GetSceneMgr()->RestoreScene();
    GetSceneMgr()->ChangeScene(SCENE_LOGIN);
}

void PatchScene::showState(const std::string& text) {
    GameSystemMgr::SetFontString(getBG(), "<text>patchstate", text);
}

void PatchScene::moveGauge(float ratio, float seconds) {
    if (m_gauge)
        m_gauge->SetGageValue(ratio, seconds);
}
