#pragma once

#include "z4/text/TextView.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <map>
#include <vector>

class CCZ4Layer;
class CCZ4ScrollLayer;
namespace mirel2d {
class CCZ4Font;
class CCZ4MenuItemSprite;
class FiniteTimeAction;
} // namespace mirel2d

/// A sprite for effects. It can remove itself when its animation ends, hand its place over to another, and carry
/// the controls of a UI layer.
class CCZ4SpriteACT : public mirel2d::CCZ4Sprite {
public:
    /// Autoreleased and not playing; null when the file or the item is missing.
    static CCZ4SpriteACT* spriteWithFile(const char* file);
    static CCZ4SpriteACT* spriteSceneWithFile(const char* file, const char* scene);
    static CCZ4SpriteACT* spriteMultiSceneWithFile(const char* file, const char* multiScene);
    /// With the multi-scene NAME_layer, if the file has it, as a UI layer on top.
    static CCZ4SpriteACT* spriteUILayerMultiSceneWithFile(const char* file, const char* multiScene);

    CCZ4SpriteACT();
    bool initWithFileByMap(const char* file) { return initWithFile(file); }

    // Questions about a file. What it lacks gives zeros.

    static mirel2d::Rect getTrigerRectFromScriptTrack(const char* file, const char* multiScene, Item track);
    static float getAniLengthZ4UILayer(const char* file, const char* multiScene);

    // The controls of the UI layer; null for one that is absent or of another kind.

    Node* getControl(Utf8View name) const;
    CCZ4Layer* getControlAsCCZ4Layer(Utf8View name) const;
    CCZ4Sprite* getControlAsCCZ4Sprite(Utf8View name) const;
    mirel2d::CCZ4Font* getControlAsCCZ4Font(Utf8View name) const;
    mirel2d::CCZ4MenuItemSprite* getControlAsCCZ4MenuItemSprite(Utf8View name) const;
    CCZ4ScrollLayer* getControlAsCCZ4ScrollLayer(Utf8View name) const;

    // The marks of the multi-scene that is shown

    bool isFrontEffect() const { return hasMark("FRONT_EFFECT"); }
    bool isBackEffect() const { return hasMark("BACK_EFFECT"); }
    bool isBlockEffect() const { return hasMark("BLOCK_EFFECT"); }

    // Playing and ending

    void playAnimationVisible();
    void playAnimationVisible(bool volatilize, bool loop);
    /// A volatile actor removes itself at the end of its animation.
    virtual bool getVolatilize() const { return m_volatilize; }
    virtual void setVolatilize(bool volatilize) { m_volatilize = volatilize; }
    /// For a looping actor every frame counts as an end.
    void update(float dt) override;
    void OnAniEnd(Node* sender);
    /// The ends that the actor has lived through, less one.
    int getAniLoopCount() const { return m_loopCount; }
    void initAni() { m_loopCount = -1; }
    /// Removes the actor after that many seconds.
    void timeToSayGoodbye(float delay) { schedule(&CCZ4SpriteACT::callbackSayGoodbye, delay); }

    /// `next` waits as a hidden child. When this actor removes itself, `next` plays in its place and is written to
    /// `*slot`, if one is given, which must live until then.
    void addNextSpr(CCZ4SpriteACT* next, CCZ4SpriteACT** slot, int nextIndex);
    int getNextIndex() const { return m_nextIndex; }
    /// Whether the next actor takes this one's position too.
    void setCopyPosition(bool copy) { m_copyPosition = copy; }

    // Moving

    void addPositionX(float dx) { setPositionX(getPositionX() + dx); }
    void addPositionY(float dy) { setPositionY(getPositionY() + dy); }
    void addPositionX(const mirel2d::Vec2& offset) { setPosition(getPosition() + offset); }
    /// Runs the actions one after the other; `getActionEnd` is true from then until `initAct`.
    void setAction(std::vector<mirel2d::FiniteTimeAction*> actions);
    void setAction(mirel2d::FiniteTimeAction* action) { setAction(std::vector{action}); }
    void OnActionEnd(Node* /*sender*/) { m_actionEnded = true; }
    bool getActionEnd() const { return m_actionEnded; }
    void initAct() { m_actionEnded = false; }

    // Other scenes for single tracks. They take the sprite's drawing-scene target.

    void SetTrackSceneChangeScene(int trackNo, int sceneNo);
    void deleteTrackChangeScene(int trackNo) { m_scenesByTrack.erase(trackNo); }
    /// `description` is an XDRAWINGSCENEDESC.
    void drawingSceneTrackCallback(Node* sender, void* description);

    // These have no effect.

    void addZorderTag(CCZ4SpriteACT* /*actor*/) {}
    void drawingSceneCallback(Node* /*sender*/, void* /*data*/) {}
    bool setTrackColor(const char* /*trackName*/, const Z4ColorB& /*color*/) { return true; }

private:
    bool hasMark(const char* scriptName) const;
    void handOverTo(CCZ4SpriteACT& next);
    void callbackSayGoodbye(float /*dt*/) { removeFromParent(); }

    bool m_actionEnded = false;
    int m_loopCount = -1;
    bool m_volatilize = false;
    mirel2d::RefPtr<CCZ4SpriteACT> m_next;
    CCZ4SpriteACT** m_nextSlot = nullptr;
    int m_nextIndex = 0;
    bool m_copyPosition = false;
    bool m_savedLoop = false; ///< The actor's own loop flag while it waits as another's next.
    std::map<int, int> m_scenesByTrack;
};
