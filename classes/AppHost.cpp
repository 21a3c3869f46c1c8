/*
 * Brings the application up around a view that the caller opens, and takes it down again on
 * destruction. The start-up hook has to be set before it is run, as running it yields the
 * application.
 */
#include "AppHost.h"

#include "AppShell.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Application.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/IMEDispatcher.h"
#include "mirel2d/view/GLView.h"
#include "ranking/notices/ConnectNoticePopup.h"
#include "z4/system/Z4Device.h"

using namespace mirel2d;

bool AppHost::launch(const std::function<GLView*()>& openView) {
    Application::setStartUpHook(startAppShell);
    Application* application = Application::runStartUpHook();
    // Comes before the view is opened, because a GL context takes its attributes when it is
    // created.
    application->initGLContextAttrs();
    GLView* view = openView();
    if (!view)
        return false;
    Director::getInstance()->setGLView(view);
    z4SetDeviceHooks({.setClipboard = [view](const std::string& text) { view->setClipboardText(text); },
                      .hideSoftKeyboard = [] { IMEDispatcher::getInstance()->closeKeyboard(); }});
    return application->applicationDidFinishLaunching();
}

bool AppHost::hasStartedUp() const {
    // Relies on the order of the scene values: those from SCENE_LOGIN up count as started.
    return GetSceneMgr()->getCurSceneEnum() >= SCENE_LOGIN && !ConnectNoticePopup::s_instance;
}

AppHost::~AppHost() {
    Director::getInstance()->end();
    z4SetDeviceHooks({});
    Application::setStartUpHook({});
    delete Application::getInstance();
}
