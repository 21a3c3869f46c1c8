/*
 * Maps a scene id to a newly built layer of the matching class. Each call builds another layer and
 * keeps no reference to it, so the caller has to retain what it wants to keep.
 */
#include "flow/SceneList.h"

#include "flow/IntroScene.h"
#include "flow/LoginScene.h"
#include "flow/PatchScene.h"
#include "lobby/LobbyScene.h"
#include "records/gibo/GiboScene.h"
#include "records/gibo/GiboViewScene.h"
#include "records/shop/ShopScene.h"
#include "records/study/MyosuLobbyScene.h"
#include "records/study/MyosuPlayScene.h"
#include "records/study/MyosuStudyScene.h"
#include "room/ai/AIPlayScene.h"
#include "room/online/GameScene.h"

// There is no default case, so compilers that check switches over enums can point out an id added
// to SCENE but not handled here.
cSceneBase* createSceneLayer(SCENE id) {
    switch (id) {
    case SCENE_INTRO:
        return cSceneBase::node<IntroScene>();
    case SCENE_PATCH:
        return cSceneBase::node<PatchScene>();
    case SCENE_LOGIN:
        return cSceneBase::node<LoginScene>();
    case SCENE_LOBBY:
        return LobbyScene::node();
    case SCENE_SHOP:
        return cSceneBase::node<ShopScene>();
    case SCENE_GAME:
        return cSceneBase::node<GameScene>();
    case SCENE_GIBO:
        return cSceneBase::node<GiboScene>();
    case SCENE_GIBO_VIEW:
        return cSceneBase::node<GiboViewScene>();
    case SCENE_AI_PLAY:
        return cSceneBase::node<AIPlayScene>();
    case SCENE_MYOSU_PLAY:
        return cSceneBase::node<MyosuPlayScene>();
    case SCENE_MYOSU_STUDY:
        return cSceneBase::node<MyosuStudyScene>();
    case SCENE_MYOSU_LOBBY:
        return cSceneBase::node<MyosuLobbyScene>();
    // SCENE_NONE and numbers outside the enum both end at the null below.
    case SCENE_NONE:
        break;
    }
    return nullptr;
}
