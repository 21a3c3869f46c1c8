#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/anim/XDrawState.h"
#include "z4/anim/XQuery.h"
#include "z4/math/Mat3.h"
#include "z4/res/Z4Object.h"
#include "z4render/CCZ4Target.h"
#include "z4render/sprite/CCZ4AnimatedNode.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

class CCZ4Spine;
class Z4Sprite;
class Z4XSprAni;
struct XLayerData;
struct XMSceneData;
struct XSceneData;
struct XTrackData;
struct Z4Sheet;

namespace mirel2d {

class Sequence;

/// The node that shows a sheet, scene or multi-scene of an animation file, plays it and fires its events.
/// Asking for what the file lacks gives null, -1, 0, false or an empty rectangle.
class CCZ4Sprite : public CCZ4AnimatedNode, public Z4TextureListener {
public:
    enum class DrawingType : std::int32_t { None, Sheet, Scene, MultiScene };

    /// A scene, multi-scene, layer or track, given by its number or by its name.
    struct Item {
        Item(int itemNo) : number(itemNo) {}
        Item(const char* itemName) : name(itemName) {}
        Item(const std::string& itemName) : name(itemName.c_str()) {}

        int number = -1;
        const char* name = nullptr;
    };

    /// Hears of selections that fail.
    class ErrorCallBack {
    public:
        enum Kind { kSheetNo, kSceneNo, kSceneName, kMultiSceneNo, kMultiSceneName };

        virtual ~ErrorCallBack() = default;
        /// `text` is the missing name, or the number in decimal.
        virtual void onError(const char* file, Kind kind, const char* text) = 0;
    };

    /// Gets the sprite and the record that the setter names.
    using DataTarget = std::function<void(Node*, void*)>;

    static inline ErrorCallBack* s_pErrorCallBack = nullptr;
    /// Hears the script events of every sprite.
    static inline std::function<void(XQUERYMSCENE_SCRIPT*, bool loop)> s_funcScriptCommonFunction;

    /// Autoreleased and not playing; null when the file or the item is missing.
    static CCZ4Sprite* spriteWithFile(const char* path);
    static CCZ4Sprite* spriteSheetWithFile(const char* path, int sheetNo);
    static CCZ4Sprite* spriteSceneWithFile(const char* path, int sceneNo);
    static CCZ4Sprite* spriteSceneWithFile(const char* path, const char* name);
    static CCZ4Sprite* spriteMultiSceneWithFile(const char* path, int multiSceneNo);
    static CCZ4Sprite* spriteMultiSceneWithFile(const char* path, const char* name, bool attachSpine = false);

    CCZ4Sprite();
    ~CCZ4Sprite() override;

    bool init() override { return true; }
    /// A sprite loads one file in its life: false when it has one.
    bool initWithFile(const char* path);
    bool initSheetWithFile(const char* path, int sheetNo);
    bool initSceneWithFile(const char* path, int sceneNo);
    bool initSceneWithFile(const char* path, const char* name);
    bool initMultiSceneWithFile(const char* path, int multiSceneNo);
    bool initMultiSceneWithFile(const char* path, const char* name);

    const char* getFileName() const;
    const char* getSpriteFileName() const { return getFileName(); }
    Z4XSprAni* getXSprAni() const;
    void LoadAllAtlases();

    // What is shown. A scene or multi-scene starts at time 0; a sheet stops the play.
    bool setSheet(int sheetNo);
    bool setScene(int sceneNo, bool play);
    bool setMultiScene(int multiSceneNo, bool play);
    bool setSceneWithName(const char* name, bool play);
    bool setMultiSceneWithName(const char* name, bool play);
    DrawingType getDrawingType() const { return m_drawingType; }
    int getDrawingNo() const { return m_drawingNo; }
    bool isValidSheet(int sheetNo) const { return getSheet(sheetNo) != nullptr; }
    bool isValidScene(int sceneNo) const { return getScene(sceneNo) != nullptr; }
    bool isValidMultiScene(int multiSceneNo) const { return getMultiScene(multiSceneNo) != nullptr; }
    int getSceneNo(const char* name) const;
    int getMultiSceneNo(const char* name) const;

    // Play control reaches the spine children too. A sheet does not play.
    void playAnimation() override;
    void pauseAnimation() override;
    void resumeAnimation() override;
    void stopAnimation() override;
    void playSpineListAnimation();
    void pauseSpineListAnimation();
    void resumeSpineListAnimation();
    void stopSpineListAnimation();
    void update(float dt) override;

    /// Seconds, times the repeat count.
    float getAnimationLength(DrawingType type, int number) const;
    float aniGetLength() const override { return getAnimationLength(m_drawingType, m_drawingNo); }
    float getSceneLength(const char* name) const;
    float getMultiSceneLength(const char* name) const;
    /// The longest current animation of a spine child, in milliseconds.
    float getSpineListLength() const { return longestSpine() * 1000; }

    // Targets are not retained, and may destroy the sprite.
    /// Gets each XQUERYMSCENE_SOUND in place of the sound player.
    void soundTarget(DataTarget target) { m_soundTarget = std::move(target); }
    /// Gets each XQUERYMSCENE_SCRIPT.
    void scriptTarget(DataTarget target) { m_scriptTarget = std::move(target); }
    /// Gets each XDRAWINGCELLDESC while the sprite draws.
    void drawingCellTarget(DataTarget target) { m_drawingCellTarget = std::move(target); }
    /// Gets each XDRAWINGSCENEDESC while the sprite draws, and may change its scene.
    void drawingSceneTarget(DataTarget target) { m_drawingSceneTarget = std::move(target); }
    /// Called once when the play ends; it may start the sprite again.
    void playEndTarget(std::function<void(Node*)> target) { m_playEndTarget = std::move(target); }

    template <class T>
    void soundTarget(T* object, void (T::*method)(Node*, void*)) {
        soundTarget(ccz4BindTarget(object, method));
    }
    template <class T>
    void scriptTarget(T* object, void (T::*method)(Node*, void*)) {
        scriptTarget(ccz4BindTarget(object, method));
    }
    template <class T>
    void drawingCellTarget(T* object, void (T::*method)(Node*, void*)) {
        drawingCellTarget(ccz4BindTarget(object, method));
    }
    template <class T>
    void drawingSceneTarget(T* object, void (T::*method)(Node*, void*)) {
        drawingSceneTarget(ccz4BindTarget(object, method));
    }
    template <class T>
    void playEndTarget(T* object, void (T::*method)(Node*)) {
        playEndTarget(ccz4BindTarget(object, method));
    }

    bool getPlaySound() const { return m_playSound; }
    void setPlaySound(bool play) { m_playSound = play; }
    virtual bool wouldPlaySound(const XQUERYMSCENE_SOUND& /*sound*/) { return true; }

    /// Multiplies the colours of a multi-scene.
    const Z4ColorB& getTintColor() const { return m_tintColor; }
    void setTintColor(const Z4ColorB& color) { m_tintColor = color; }
    /// The tracks that are drawn and whose events fire; -1 limits nothing.
    void setMultiSceneDrawingTrackScope(int first, int last);
    void getMultiSceneDrawingTrackScope(int* first, int* last) const;
    /// With a node, the draw command is queued as a 3-D one.
    virtual void set3DTransform(Node* node) { m_3DTransformNode = node; }

    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;
    void onDraw(const Mat4& transform, std::uint32_t flags) override;
    /// Ends the batch, which is why the art calls it only when it changes its texture.
    void bindTexture(bool useAlphaTexture, std::uint32_t texture, std::uint32_t alphaTexture) override;
    virtual void _callDrawingCellSelector(XDRAWINGCELLDESC* cell);
    virtual void _callDrawingSceneSelector(XDRAWINGSCENEDESC* scene);

    bool aniGetBoundingRect(Rect* out, bool applyNative) const override;
    /// The bounds of any item of the file at any time; what is shown does not change.
    Rect getBoundingRect(DrawingType type, int number, float time, bool applyNative) const;

    // Looking into the file. The forms that begin with "ani" mean the scene or multi-scene that is shown.
    const Z4Sheet* getSheet(int sheetNo) const;
    const XSceneData* getScene(Item scene) const;
    const char* getSceneName(int sceneNo) const;
    XMSceneData* getMultiScene(Item multiScene) const;
    const char* getMultiSceneName(int multiSceneNo) const;

    const XLayerData* getLayer(Item scene, Item layer) const;
    int getLayerNo(Item scene, const char* layerName) const;
    const char* getLayerName(Item scene, int layerNo) const;
    const XLayerData* aniGetLayer(Item layer) const { return getLayer(shownScene(), layer); }
    int aniGetLayerNo(const char* layerName) const { return getLayerNo(shownScene(), layerName); }
    Rect aniGetLayerBound(Item layer, int frame, bool applyNative) const;

    XTrackData* getTrack(Item multiScene, Item track) const;
    int getTrackNo(Item multiScene, const char* trackName) const;
    const char* getTrackName(Item multiScene, int trackNo) const;
    XTrackData* aniGetTrack(Item track) const { return getTrack(shownMultiScene(), track); }
    int aniGetTrackNo(const char* trackName) const { return getTrackNo(shownMultiScene(), trackName); }

    const XTRACK_SCRIPT* getScriptInfo(Item multiScene, const char* scriptName) const;
    /// Seconds.
    float getScriptDelay(Item multiScene, const char* scriptName) const;
    Rect getScriptRect(Item multiScene, const char* scriptName) const;
    /// In file order, duplicates kept.
    std::vector<std::string> getAllSoundFileList() const;

    /// This sprite's own record for hiding, replacing or colouring a layer or track.
    XOVERRIDEINFO* getOverrideLayerInfo(int sceneNo, int layerNo);
    XOVERRIDEINFO* getOverrideTrackInfo(int multiSceneNo, int trackNo);
    XOVERRIDEINFO* aniGetOverrideLayerInfo(Item layer);
    XOVERRIDEINFO* aniGetOverrideTrackInfo(Item track);

    /// Actions that move a node, anchored at its centre, as the scene track moves its scene: to the track's own
    /// positions, or with `relative` by offsets from where the node is. Null for any other track.
    Sequence* getTrackAction(const XTrackData* track, bool relative) const;

    /// Makes a child for every "<spine>" track; a "<_spine>" follows the last track without a child mark.
    void attachSpineLink(const char* multiSceneName);
    void AddSpineLink(int trackNo, Node* node) { m_spineLinks[trackNo].push_back(node); }
    std::vector<Node*>* FindSpineLinks(int trackNo);
    void ReplaceSpineLink(Node* newNode, Node* oldNode);
    void ClearSpineLink() { m_spineLinks.clear(); }
    /// Gives each linked spine child its track's transform and colour at the current time.
    void UpdateSpineTransform();

protected:
    Vec2 pivotAnchor(const Rect& bounds) const override;
    /// Calls the play-end target, which may destroy the sprite.
    void notifyPlayEnd();

private:
    /// The stretch of a multi-scene's time line that one frame covers, in milliseconds.
    struct EventWindow {
        int multiSceneNo;
        std::uint64_t from;
        std::uint64_t to;
        bool loop;
    };

    int shownScene() const { return m_drawingType == DrawingType::Scene ? m_drawingNo : -1; }
    int shownMultiScene() const { return m_drawingType == DrawingType::MultiScene ? m_drawingNo : -1; }
    bool isLooping() const { return m_playLoop || m_repeatCount > 1; }
    int multiSceneNoOf(Item multiScene) const;

    bool initNamed(const char* path, const std::string& item);
    /// Always false.
    bool reportMissing(ErrorCallBack::Kind kind, const std::string& text) const;
    void select(DrawingType type, int number, bool play);

    void fireEvents();
    void fireSounds(const EventWindow& window);
    void fireScripts(const EventWindow& window, const std::function<void(XQUERYMSCENE_SCRIPT&)>& fire);
    void finishPlay();
    /// Takes a copy of the target, which may replace itself.
    void notify(DataTarget target, void* record);

    XDrawState drawState();
    Mat3 nativeMatrix() const;
    std::optional<Rect> measure(DrawingType type, int number, float time, bool applyNative) const;

    std::vector<CCZ4Spine*> spineChildren() const;
    /// Seconds.
    float longestSpine() const;
    void followTrack(int trackNo, std::uint64_t time, Z4ColorB color);

    Z4Ptr<Z4Sprite> m_file;
    DrawingType m_drawingType = DrawingType::None;
    int m_drawingNo = -1;
    bool m_playSound = true;
    Z4ColorB m_tintColor = kZ4White;
    XTrackScope m_trackScope;
    XOverrideLists m_layerOverrides; ///< Empty until first asked for.
    XOverrideLists m_trackOverrides;
    Mat4 m_lastTransform;
    Node* m_3DTransformNode = nullptr;
    std::map<int, std::vector<Node*>> m_spineLinks; ///< By track; not owned.
    DataTarget m_soundTarget;
    DataTarget m_scriptTarget;
    DataTarget m_drawingCellTarget;
    DataTarget m_drawingSceneTarget;
    std::function<void(Node*)> m_playEndTarget;
};

} // namespace mirel2d
