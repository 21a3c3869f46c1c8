#pragma once

// Places where a build for one store may act when a scene starts or one of its buttons is touched. This build
// does nothing there.

inline void CallBack_IntroSceneStart() {}
inline int CallBack_LoginSceneLogin() {
    return 0;
}
inline int CallBack_LoginSceneGuestLogin() {
    return 0;
}
inline int CallBack_LoginSceneGoogleLogin() {
    return 0;
}
inline int CallBack_LobbyChanList() {
    return 0;
}
inline int CallBack_ClickGiboView() {
    return 0;
}
