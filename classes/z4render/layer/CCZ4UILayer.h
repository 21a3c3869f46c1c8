#pragma once

#include "z4render/CCZ4Target.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/layer/CCZ4ControlProperty.h"
#include "z4render/layer/CCZ4UIMetaInfo.h"
#include "z4render/node/CCZ4Layer.h"

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace mirel2d {
class Sequence;
}
struct XMSceneData;
struct XTRACK_SCRIPT;
struct XTRACK_TEXT;

/// A screen, popup or list row, built from one multi-scene of an animation file.
///
/// Each track whose name carries a tag (see CCZ4UIControl) becomes a control, placed where it was drawn; the tracks
/// between them go on playing as decoration. Controls are known by their full names, such as "<btn>ok", and a press
/// of a button arrives at `onCommand` under that name. No target is retained, and any of them may destroy the
/// layer.
class CCZ4UILayer : public CCZ4Layer {
public:
    using ControlProperty = CCZ4ControlProperty;
    using CMetaInfo = CCZ4UIMetaInfo;
    using FontQuality = mirel2d::CCZ4Font::FontQuality;
    using CommandTarget = std::function<void(mirel2d::Node* sender, const char* command)>;
    using NodeTarget = std::function<void(mirel2d::Node*)>;
    template <class T>
    using ByName = std::map<std::string, T*, std::less<>>;

    /// Autoreleased; null when the file or the multi-scene is missing.
    static CCZ4UILayer* simpleUI(const char* file, const char* multiScene);
    CCZ4UILayer();
    ~CCZ4UILayer() override;
    /// Builds and enables the UI. A layer is built once: a second call gives false.
    bool initWithMultiSceneOfFile(const char* file, const char* multiScene);

    /// While the UI is disabled, presses are dropped.
    virtual void enableUI(bool enable) { m_uiEnabled = enable; }
    bool isUIEnabled() const { return m_uiEnabled; }
    /// Tells the on-destroy target, then removes the layer from its parent, which may free it.
    virtual void destroyUI();
    void setOnDestroyTarget(NodeTarget target) { m_onDestroyTarget = std::move(target); }
    void setOnDestroyTarget(auto* object, auto method) { setOnDestroyTarget(ccz4BindTarget(object, method)); }
    /// Takes over the touch priority of the nearest framework layer above, when that is smaller.
    void onAttachedToParent() override;

    // What was built. Whatever is absent gives null.

    const std::string& getFileName() const { return m_fileName; }
    const std::string& getMultiSceneName() const { return m_multiSceneName; }
    CMetaInfo& getMetaInfo() { return m_metaInfo; }
    /// The root of all controls. Its space is that of the animation.
    CCZ4Node* getUINode() const { return m_uiNode; }

    mirel2d::Node* getControl(Utf8View name) const;
    /// For a control that the art may rightly lack.
    bool hasControl(Utf8View name) const;
    /// Null as well for a control of another class.
    template <class T>
    T* getControlAs(Utf8View name) const {
        return dynamic_cast<T*>(getControl(name));
    }
    /// Of two controls with one name, this holds the later.
    const ByName<mirel2d::Node>& getControls() const { return m_nodesByName; }
    ControlProperty* getControlProperty(Utf8View name) const;
    ControlProperty* getControlProperty(const mirel2d::Ref* node) const;
    /// The records of a text control that is no link.
    const XTRACK_SCRIPT* getTextScript(const ControlProperty* property) const;
    const XTRACK_TEXT* getTextTrackData(const ControlProperty* property) const;

    // Making controls

    /// Adds a node under a name, to `parent` or else to the UI node. A menu item gets a menu of its own, and its
    /// presses become commands. False without a node or a UI.
    bool addControl(mirel2d::Node* node, Utf8View name, mirel2d::Node* parent);
    /// Called for every control track while the UI is built. Gives an autoreleased node, or null for none.
    virtual mirel2d::Node* onCreateControl(ControlProperty* property) { return createDefaultControl(property); }
    virtual mirel2d::Node* createDefaultControl(ControlProperty* property);
    /// Gives a top-level control the opacity and the motion of its track. Returns the node.
    virtual mirel2d::Node* adjustTrackAnimation(mirel2d::Node* node, ControlProperty* property);
    /// For factories with buttons of their own: these size, place and start one that was made from the track's
    /// link, or from the track's scene. They return the button, which may be null.
    mirel2d::Node* placeLinkedButton(mirel2d::CCZ4MenuItemSprite* button, ControlProperty* property);
    mirel2d::Node* placeSceneButton(mirel2d::CCZ4MenuItemSprite* button, ControlProperty* property);
    /// False for a null node.
    static bool getInheritOpacity(const mirel2d::Node* node, std::uint8_t& opacity);

    // Placement. These move the UI node only; the UI rectangle stays in the animation's space.

    const mirel2d::Rect& getUIRect() const { return m_uiRect; }
    /// With `apply` the UI is placed again, at its pivot or in the centre as before.
    virtual void updateUIRect(const mirel2d::Rect& rect, bool apply);
    /// Shows the UI where it was drawn. It scales and turns about the middle of its rectangle, or else about (0,
    /// 0).
    void adjustUINodeToPivot(bool pivotAtCenter);
    /// Shows the UI in the middle of the layer.
    void adjustUINodeToCenter();
    /// Repeats the last of the two.
    void adjustUINodeAgain(bool keepLayerPosition);

    // Commands

    /// Hears the free text of a pressed button's track: before `onCommandScript`, which true skips; after it, when
    /// true ends the press; and after the command was delivered.
    static inline std::function<bool(const std::string& script, bool afterLayerScript, bool beforeCommand)>
        s_funcOnCommandScript;
    /// Hears every command just before it is delivered; true ends the press.
    static inline std::function<bool(mirel2d::Node* sender, const char* command)> s_funcOnCommandCommon;

    /// Takes a press through the handlers, the scripts and the hooks to the command target or `onCommand`.
    virtual void defaultMenuCallback(mirel2d::Ref* sender);
    /// While enabled, a press first goes to `onCommandHandler` for each "<_handler>" track of the button.
    virtual void enableCommandHandler(bool enable) { m_commandHandlerEnabled = enable; }
    virtual void onCommandHandler(mirel2d::Ref* /*sender*/, const char* /*command*/, XTrackData* /*handlerTrack*/,
                                  bool& /*handled*/) {}
    /// For a button whose scene track carries free text.
    virtual void onCommandScript(mirel2d::Ref* /*sender*/, const char* /*command*/, XTrackData* /*buttonTrack*/,
                                 bool& /*handled*/) {}
    virtual void onCommand(mirel2d::Ref* /*sender*/, const char* /*command*/) {}
    /// The target takes the place of `onCommand`. With one set, a command that holds ".lua" is run as a script
    /// file.
    void setCommandTarget(CommandTarget target) { m_commandTarget = std::move(target); }
    void setCommandTarget(auto* object, auto method) { setCommandTarget(ccz4BindTarget(object, method)); }
    /// As if that control had been pressed; false when there is none.
    bool sendCommand(Utf8View name);
    /// The name that a control was added under; empty for any other object.
    std::string getCommand(const mirel2d::Ref* node) const;
    /// The name by which `getControl` finds the node; empty when it does not.
    std::string getCommandString(const mirel2d::Ref* node) const;

    // Touches

    /// Once touch is enabled, a visible layer claims the touches in its UI rectangle, unless told not to.
    bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void setClaimTouchesInside(bool claim) { m_claimTouchesInside = claim; }
    void changeTouchPriority(int priority, float /*delay*/ = 0) { setTouchPriority(priority); }
    /// Reaches the controls that are menus themselves, not the menus around buttons.
    void setTouchIgnoreForControl(bool ignore);
    void recursiveLayerTouchEnabled(bool enabled);

    // Track actions and decoration

    /// The motion of a track of the UI, as CCZ4Sprite::getTrackAction gives it.
    mirel2d::Sequence* getTrackAction(const char* trackName, bool relative) const;
    mirel2d::Sequence* getTrackAction(int trackIndex, bool relative) const;
    /// Lets the sprite controls move as the tracks of the same names do in another multi-scene of the file.
    bool runTrackAction(const char* multiSceneName, bool relative);
    void stopAllTrackAction();
    /// The sprite that draws a decoration track.
    mirel2d::CCZ4Sprite* getEffectSpriteContainingTrack(const char* trackName) const;
    void playEffectSpriteAnimation();
    void pauseEffectSpriteAnimation();
    void resumeEffectSpriteAnimation();
    void stopEffectSpriteAnimation();

    // Fonts and folders

    static inline std::string s_defaultFontName = "font/NanumGothicBold.ttf";
    static inline float s_defaultFontSize = 18;
    static inline FontQuality s_defaultFontQuality = mirel2d::CCZ4Font::kQualityDefault;
    /// Makes text tracks ignore their own font files.
    static inline bool s_usingDefaultFont4eTEXT = false;
    /// Where a linked file is looked for when it is not where the link says.
    static inline std::string s_defaultSprFolder = "spr/";

    static void setDefaultFont(Utf8View name, FontQuality quality);
    static void setDefaultSprFolder(const std::string& folder) { s_defaultSprFolder = folder; }
    static std::string changeToDefaultSprFolder(Utf8View path);
    /// For the labels of this layer; to be set before it is built. Without a name all three are the defaults.
    void setFont(Utf8View name, float size, FontQuality quality);
    const std::string& getFontName() const { return m_fontName.empty() ? s_defaultFontName : m_fontName; }
    float getFontSize() const { return m_fontName.empty() ? s_defaultFontSize : m_fontSize; }
    FontQuality getFontQuality() const { return m_fontName.empty() ? s_defaultFontQuality : m_fontQuality; }

    // Reading the texts of tracks

    /// "<btn>" of "<btn>ok"; empty without a tag.
    static std::string typeTokenFromString(Utf8View text);
    /// "ok" of "<btn>ok"; the whole text without a tag.
    static std::string nameTokenFromString(Utf8View text);
    /// Whether a list such as "a:1,relativeScale:true" switches relative scaling on.
    static bool scriptHaveRelativeScale(Utf8View script);
    /// The pieces between the separators, empty ones too.
    static std::vector<std::string> _split(const std::string& text, const std::string& separator);
    static void _trim(std::string& text, Utf8View characters);
    static void _ltrim(std::string& text, Utf8View characters);
    static void _rtrim(std::string& text, Utf8View characters);
    static void _removeAllChar(std::string& text, char c) { std::erase(text, c); }

protected:
    bool createUIFromMultiScene(const char* file, const char* multiScene);
    /// Fills a record that has its sprite and track index. False when the track is no control.
    bool makeControlProperty(ControlProperty* property, Utf8View name);
    /// Shows a control and lets `getControl` find it, or does the opposite.
    void setControlInUse(mirel2d::Node* control, bool inUse);
    bool isTouchInUIRect(const mirel2d::Touch* touch) const;

    CMetaInfo m_metaInfo;
    mirel2d::RefPtr<CCZ4Node> m_uiNode;
    mirel2d::RefPtr<mirel2d::CCZ4Sprite> m_uiSprite; ///< Never shown: it answers for the tracks.
    mirel2d::Rect m_uiRect;
    bool m_claimTouchesInside = true;
    bool m_adjustedToPivot = true; ///< Else to the centre.
    bool m_pivotAtCenter = true;
    /// Both in drawing order, and held so that a node which is taken out of the tree can still be asked for.
    std::vector<mirel2d::RefPtr<mirel2d::CCZ4Sprite>> m_effectSprites;
    std::vector<mirel2d::RefPtr<mirel2d::Node>> m_controlNodes;
    std::deque<ControlProperty> m_controlProperties; ///< In track order.

private:
    void createControls(const XMSceneData& multiScene);
    void addEffectSprite(int firstTrack, int lastTrack);
    void hideListedControls();

    mirel2d::Node* createLinkedControl(const FileLinkUtil::CUrlParser& link, ControlProperty& property);
    mirel2d::Node* createButtonControl(const XTrackData& track, ControlProperty& property);
    mirel2d::Node* createSceneControl(const XTrackData& track, ControlProperty& property);
    mirel2d::CCZ4Font* createTextLabel(const XTrackData& track, const ControlProperty& property) const;
    mirel2d::CCZ4Font* createScriptLabel(const XTrackData& track, const ControlProperty& property) const;
    float timelineDelay(const ControlProperty& property) const;
    const XTrackData* unlinkedTextTrack(const ControlProperty* property) const;

    bool offerToHandlers(mirel2d::Ref* sender, const std::string& command);
    bool deliverCommand(mirel2d::Ref* sender, const std::string& command);

    std::string m_fileName;
    std::string m_multiSceneName;
    std::string m_fontName;
    float m_fontSize = 0;
    FontQuality m_fontQuality = mirel2d::CCZ4Font::kQualityDefault;
    bool m_uiEnabled = false;
    bool m_commandHandlerEnabled = false;
    std::map<const mirel2d::Ref*, std::string> m_namesByNode;
    ByName<mirel2d::Node> m_nodesByName;
    ByName<ControlProperty> m_propertiesByName;
    std::string m_lastParentName; ///< Of the last control without a child mark.
    CommandTarget m_commandTarget;
    NodeTarget m_onDestroyTarget;
};
