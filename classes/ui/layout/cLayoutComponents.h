#pragma once

// What a node remembers of its design, so that it can be laid out again for another screen. A node holds at most
// one component of each kind: adding another leaves the first as it is.

#include "mirel2d/scene/Component.h"
#include "ui/layout/cLayout.h"

/// The base of all layout components.
class cLayoutComponenttInterface : public mirel2d::Component {
public:
    static constexpr const char* OBSERVER_NAME = "OBSERVER_RESET_APPLY";

    ~cLayoutComponenttInterface() override;

    /// Tells every component that its layout is out of date.
    static void ResetApply();
    void resetApplyObserver(mirel2d::Ref* /*sender*/) { m_applied = false; }
    /// Catches up with a change of the screen that came while the owner was not shown.
    void onEnter() override;

    /// Puts the owner back as it was designed, and lays it out again.
    virtual void restoreUI() {}
    virtual void RestoreLayout();
    /// The pass in which the component is restored.
    int getOrder() const { return m_order; }

protected:
    explicit cLayoutComponenttInterface(const char* name, int order = 0);

private:
    int m_order;
    bool m_applied = true;
};

/// Of a node that was shifted by an anchor.
class cLayoutVerticalComponent : public cLayoutComponenttInterface {
public:
    static constexpr const char* COMPONENT_NAME = "LayoutVerticalComponent";

    static cLayoutVerticalComponent* create();
    static void createLayoutVerticalComponent(mirel2d::Node* node, cLayout::eVerticalAnchor anchor);
    cLayoutVerticalComponent() : cLayoutComponenttInterface(COMPONENT_NAME) {}
    void restoreUI() override;

private:
    mirel2d::Vec2 m_position;
    cLayout::eVerticalAnchor m_anchor{};
};

/// Of a node that was stretched, moved or made to fill the screen.
class cLayoutComponent : public cLayoutComponenttInterface {
public:
    static constexpr const char* COMPONENT_NAME = "LayoutHorizontalComponent";

    static cLayoutComponent* create();
    static void createLayoutComponent(mirel2d::Node* node, cLayout::eLayout layout);
    /// Null for a node without one, and for no node.
    static cLayoutComponent* getLayoutComponent(const mirel2d::Node* node);
    cLayoutComponent() : cLayoutComponenttInterface(COMPONENT_NAME) {}
    void restoreUI() override;

private:
    void recordDesign(mirel2d::Node& node);
    void restoreDesign(mirel2d::Node& node) const;

    mirel2d::Vec2 m_position;
    cLayout::eLayout m_layout{};
    mirel2d::Vec2 m_nativeScale;
    mirel2d::Vec2 m_nativeOffset;
    mirel2d::Size m_contentSize;
    mirel2d::Vec2 m_numberOrigin;
    mirel2d::Vec2 m_containerPosition;
    mirel2d::Rect m_clippingRect;
};

/// Puts a node back where it was when it got the component.
class cLayoutBoundComponent : public cLayoutComponenttInterface {
public:
    static constexpr const char* COMPONENT_NAME = "LayoutBoundComponent";

    static cLayoutBoundComponent* create();
    static void createLayoutBoundComponent(mirel2d::Node* node, cLayout::eLayout layout);
    static void createLayoutBoundComponent(mirel2d::Node* node, cLayout::eVerticalAnchor anchor);
    cLayoutBoundComponent() : cLayoutComponenttInterface(COMPONENT_NAME) {}
    void restoreUI() override;
    cLayout::eVerticalAnchor getAnchor() const { return m_anchor; }

private:
    mirel2d::Vec2 m_position;
    cLayout::eVerticalAnchor m_anchor{};
};

/// Keeps a colour layer, or the one that dims the screen behind a popup, as large as the screen.
class cLayoutPopupComponent : public cLayoutComponenttInterface {
public:
    static constexpr const char* COMPONENT_NAME = "LayoutPopupComponent";

    static cLayoutPopupComponent* create();
    static void createLayoutPopupComponent(mirel2d::Node* node);
    cLayoutPopupComponent() : cLayoutComponenttInterface(COMPONENT_NAME) {}
    void restoreUI() override;
};

/// For nodes that lay themselves out.
class cInterfaceLayoutCustom {
public:
    virtual ~cInterfaceLayoutCustom() = default;
    virtual void restoreCustomLayout() = 0;
};

/// Asks a cInterfaceLayoutCustom to lay itself out, after all other nodes of the scene have their places.
class cLayoutCustomComponent : public cLayoutComponenttInterface {
public:
    static constexpr const char* COMPONENT_NAME = "LayoutCustomComponent";

    static cLayoutCustomComponent* create();
    /// Any other node gets none.
    static void createLayoutCustomComponent(mirel2d::Node* node);
    cLayoutCustomComponent() : cLayoutComponenttInterface(COMPONENT_NAME, 1) {}
    void restoreUI() override;
};
