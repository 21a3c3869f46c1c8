/*
 * Carries the game from the creation of the application object to the end of the director's run.
 * startAppShell creates the object, and its constructor defines the Java entry points and hooks
 * clear() to the end of the run. The launch sets paths, fonts and the renderer, then needs a view,
 * and only then loads the game's data and runs the first scene. Going to the background and coming
 * back mirror each other, and a new screen size passes through the same fitting of the world as
 * the launch. What the game knows lives in singletons, which clear() releases in a fixed order.
 */
#include "AppShell.h"

#include "JavaBridge.h"
#include "RendererStatistics.h"
#include "SingletonPack.h"
#include "cGlobal.h"
#include "cUrlLink.h"
#include "community/BadFilter.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "flow/cZoneManager.h"
#include "flow/patch/PatchTrial.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/storage/FileUtils.h"
#include "mirel2d/view/GLView.h"
#include "net/CCommMsg.h"
#include "net/NetworkManager.h"
#include "platform_common/money/ZurivPremium.h"
#include "records/gibo/GiboMgr.h"
#include "room/ai/AIPlaySettingPopup.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/ClientChannelMgr.h"
#include "state/MyosuManager.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "state/SoundMgr.h"
#include "testagent/ScreenReceiver.h"
#include "testagent/YrbSDK.h"
#include "text/CCZ4FontEx.h"
#include "text/CFontCachingManager.h"
#include "text/cStringTable.h"
#include "ui/layout/cLayout.h"
#include "ui/layout/cLayoutRestoreManager.h"
#include "z4/anim/Z4Sprite.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/res/Z4ResManager.h"
#include "z4render/drawing/CCZ4Render.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/layer/CCZ4UILayer.h"

#include <google/protobuf/stubs/common.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <string>

namespace {

using mirel2d::Director;
using mirel2d::GLView;

// The layouts' design size, the rectangle of a view opened here and the director's logical world
// all come from this one value, so they cannot drift apart.
constexpr mirel2d::Size kWorldSize{480, 880};
/// A screen that is wider than this for its height gets bars at its sides.
constexpr float kWidestScreenRatio = 0.6f;
/// A screen up to this size, either way round, does with quarter-sized textures.
constexpr mirel2d::Size kSmallScreen{320, 480};
// Both file layers are given this same value at the launch.
constexpr int kWritablePathType = 3;
/// Before every listener of the scene, which may want to draw.
constexpr int kRestorePriority = -1;
/// Longer message bodies are sent compressed.
constexpr int kCompressAboveBytes = 1024;

void setUpTexts() {
    CCZ4UILayer::setDefaultFont("font/RixHeadGulimB.ttf", mirel2d::CCZ4Font::kQualityDefault);
    mirel2d::CCZ4Font::setDefaultTextEncoding(true);
    // Set on the class, so one handler serves the links of all these texts.
    CCZ4FontEx::m_pTooltipFunc = [](CCZ4FontEx*, mirel2d::Node*, const CCZ4FontEx::stHyperLinkInfo& info) {
        cUrlLink::UrlLink(info.link);
    };
}

// Textures and glyphs die with the graphics context, so both are restored when the renderer has
// been recreated, resources before fonts.
void restoreAfterLostSurface(mirel2d::CustomEvent*) {
    Z4ResManager::Singleton()->RestoreResource();
    CFontCachingManager::sharedClass()->FontRestore();
}

bool openView(Director& director) {
    if (!director.getGLView()) {
        // The director is handed a view only when one was created, so a failure leaves it without
        // one.
        if (GLView* view = GLView::createWithRect("zuriv", {0, 0, kWorldSize.width, kWorldSize.height}, 1))
            director.setGLView(view);
    }
    // Asks the director again, which covers a view the host had set as well as one opened just
    // now.
    return director.getGLView() != nullptr;
}

void chooseTextureModes(mirel2d::Size screen) {
    // Sorting the sides makes the test independent of the orientation: 320 x 480 and 480 x 320
    // both give 320 and 480 and get quarter-sized textures, while 320 x 481 does not.
    const auto [shortSide, longSide] = std::minmax(screen.width, screen.height);
    Z4Sprite::SetLazyCreateTextureMode(true);
    Z4ResManager::Singleton()->SetKeepsSprites(true);
    Z4Sprite::SetQuarterSizedTextureMode(shortSide <= kSmallScreen.width && longSide <= kSmallScreen.height);
}

// Existence and full path are redirected together, since a file found by one lookup and missed by
// the other could not be opened reliably.
void letPatchedFilesWin() {
    mirel2d::FileUtils::setExistenceLookup(Z4FileUtils::IsFileExist);
    mirel2d::FileUtils::setFullPathLookup(
        [](const std::string& path) { return Z4FileUtils::FindFileBySearchPath(path, true); });
    // Going to the background ends the trial and so does clear(), so end() can run more than once
    // for one begin().
    PatchTrial::begin();
}

void startGame(Director& director) {
    cStringTable::sharedClass()->load("data_client/ADD_ALL");
    PlayerMgr::sharedClass()->LoadSetting();
    MyosuMgr()->dayInfo().LoadUserMyosuDayInfo(); // the first use of the service pack, which starts the job workers
    SoundMgr::sharedClass()->Init();
    GameSystem()->InitTagKind();
    GetSceneMgr()->Init();
    // The scene manager has been initialised just above, before it is asked for its first scene.
    director.runWithScene(GetSceneMgr()->GetScene(SCENE_INTRO, true));

    // The SDK is started inside the arguments of this log line, so removing the line would remove
    // the start as well. A failure is logged as F and the launch goes on.
    mirel2d::log("+-+-+-+-+-+-YrbSDK::initialize()-+-+-+-+-+-+ : %s", YrbSDK::initialize() ? "S" : "F");
    YrbSDK::registerReceiver("GetScreen", describeScreen);
    CCommMsg::SetCompressSizeLimit(kCompressAboveBytes);
    BadFilter::sharedClass()->InitFilter("data_client/filterW2.bcd");
    GetNetworkMgr()->StartPacketProcess();
    CCZ4FontEx::SetToolTipUnderLine(true);
}

} // namespace

void startAppShell() {
    // A second call changes nothing, so a host may call this before every launch.
    if (mirel2d::Application::getInstance())
        return;
    const std::string rule(76, '-');
    for (const char* line : {rule.c_str(), "The application object is created", rule.c_str()})
        mirel2d::systemLog(mirel2d::LogPriority::Warning, "main", "%s", line);
    new AppShell(); // the engine keeps it as its shared application
}

AppShell::AppShell() {
    GOOGLE_PROTOBUF_VERIFY_VERSION;
    // The hook keeps a bare pointer to this object, which is why the destructor has to take it
    // off.
    Director::getInstance()->setEndOfRunHook([this] { clear(); });
    defineJavaNatives();
    defineRendererStatistics();
}

AppShell::~AppShell() {
    // Without this a later end of the run would call clear() on a deleted object.
    Director::setEndOfRunHook(nullptr);
    // Takes back what chooseTextureModes switched on in the shared manager.
    Z4ResManager::Singleton()->SetKeepsSprites(false);
    CCZ4Render::sharedZ4Render()->cleanup(); // so that another launch in this process starts it anew
}

// The attributes are set on the class, as no view need exist yet. They have to be in place before
// openView creates one, because a context's formats are fixed at its creation.
void AppShell::initGLContextAttrs() {
    GLView::setGLContextAttrs(
        {.redBits = 8, .greenBits = 8, .blueBits = 8, .alphaBits = 8, .depthBits = 24, .stencilBits = 8});
}

// The order matters: startGame reads files, so the patch folder, the writable paths and the file
// lookups must all be set before it.
bool AppShell::applicationDidFinishLaunching() {
    Z4FileUtils::updateCDNDataPath(cZoneManager::sharedClass()->getPatchFolder());
    cLayout::setDesignSize(kWorldSize.width, kWorldSize.height);
    mirel2d::FileUtils::setWritablePathType(kWritablePathType);
    Z4FileUtils::SetWritablePathType(kWritablePathType);
    setUpTexts();

    Director& director = *Director::getInstance();
    CCZ4Render::sharedZ4Render()->init();
    cLayoutRestoreManager::sharedClass()->init(std::make_unique<cLayoutRestoreProcess>());
    director.getEventDispatcher()->addEventListenerWithFixedPriority(
        mirel2d::CustomListener::create(mirel2d::kEventRendererRecreated, restoreAfterLostSurface),
        kRestorePriority);
    // The steps above do without a view. Those below rely on it, and chooseTextureModes is given
    // its frame size without another check for null.
    if (!openView(director))
        return false;
    UpdateDirectorWorld();
    chooseTextureModes(director.getGLView()->getFrameSize());
    letPatchedFilesWin();
    director.setDepthTest(false);

    startGame(director);
    return true;
}

void AppShell::applicationDidEnterBackground() {
    mirel2d::log("applicationDidEnterBackground");
    PatchTrial::end(); // a phone may end the game there without a word
    // The scene is paused while the director still runs, and on the way back it is resumed after
    // the director.
    GetSceneMgr()->PauseScene();
    Director::getInstance()->stopAnimation();
    Director::getInstance()->pause();
    // Wall time also counts the seconds the device spends asleep, so it can tell how long the game
    // was away.
    GetSceneMgr()->setBackgroundTime(mirel2d::Clock::wallSeconds());
}

void AppShell::applicationWillEnterForeground() {
    Director::getInstance()->resume();
    Director::getInstance()->startAnimation();
    GetSceneMgr()->ResumeScene();
    // Reset only after ResumeScene, so that the time of leaving is still stored while the scene
    // resumes.
    GetSceneMgr()->setBackgroundTime(0);
}

void AppShell::applicationScreenSizeChanged(int width, int height) {
    Application::applicationScreenSizeChanged(width, height);
    // This fits the world and, when there is a view, refreshes the layouts' sizes too.
    updateScreenSize(width, height);
    cLayout::updateSizeValues(); // also without a view

    const mirel2d::Size shown = Director::getInstance()->getLogicalRect().size;
    mirel2d::log("screen size changed: %d x %d", width, height);
    mirel2d::log("world shown: %.0f x %.0f", shown.width, shown.height);

    // Layouts are restored once the new sizes are known, and before the scene is told, so
    // OnScreenSizeChanged finds them already restored.
    cLayoutRestoreManager::sharedClass()->LayoutRestore();
    // A size can arrive before any scene is current.
    if (cSceneBase* scene = GetSceneMgr()->getCurScene())
        scene->OnScreenSizeChanged();
    Z4ResManager::Singleton()->RestoreFont();
}

// Without a view there is nothing to fit to, and the director's settings stay as they were.
int AppShell::UpdateDirectorWorld() {
    Director& director = *Director::getInstance();
    if (director.getGLView()) {
        // A 1080 x 1920 screen has a ratio of 0.5625 and stays below the limit; a 768 x 1024 one
        // has 0.75 and gets bars.
        director.setWorldDisplayMaxRatio(kWidestScreenRatio);
        director.setLogicalWorldSize(kWorldSize);
        director.setWorldDisplayMode(mirel2d::DisplayMode::ShowAll);
        // Comes after the ratio, the size and the mode, which it works from, and before the
        // layouts take over the resulting sizes.
        director.updateLogicalWorld();
        cLayout::updateSizeValues();
    }
    return 0;
}

int AppShell::updateScreenSize(int width, int height) {
    // The frame size goes first, because the world is then fitted to it.
    if (GLView* view = Director::getInstance()->getGLView())
        view->setFrameSize(static_cast<float>(width), static_cast<float>(height));
    return UpdateDirectorWorld();
}

mirel2d::Size AppShell::getDirectorWorldSize() const {
    return kWorldSize;
}

// Runs through the director's hook at the end of a run. A new singleton belongs above those it
// still uses while it is being released, or it would reach for something already gone.
void AppShell::clear() {
    PatchTrial::end();
    cLayoutRestoreManager::purgeSharedClass();
    BadFilter::purgeSharedClass();
    cSceneManager::purgeSharedClass();
    PlayerMgr::purgeSharedClass();
    GameSystemMgr::purgeSharedClass();
    RoomDataMgr::purgeSharedClass();
    cZoneManager::purgeSharedClass();
    NetworkManager::purgeSharedClass();
    cGlobal::purgeSharedClass();
    cStringTable::purgeSharedClass();
    ClientChannelMgr::purgeSharedClass();
    KWBDRuleExMgr::purgeSharedClass();
    SoundMgr::purgeSharedClass();
    GiboMgr::purgeSharedClass();
    SingletonPack::purgeSharedClass();
    PacketProcessManager::purgeSharedClass();

    // What the server and the player have set outside of these.
    *CPremiumData::GetInstance() = {};
    // These settings are put back to their defaults rather than purged, so the next launch in this
    // process does not inherit them.
    AIPlaySettingPopup::SetSettingData({});

    // The library cannot be started again, and one process may launch the game more than once.
    [[maybe_unused]] static const int once = std::atexit(google::protobuf::ShutdownProtobufLibrary);
}
