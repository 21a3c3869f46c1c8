#pragma once

#include "dispatch/Messages.h"
#include "mirel2d/base/NotificationCenter.h"

#include <string_view>

/// A member that registers its owner for messages and notifications, and lets go of all of them when the owner
/// dies.
///
///     Registrations m_listening{this};
///     m_listening.message(&SetupPopup::PP_RES_CHECK_NEWNICKNAME);
///     m_listening.notification(Notification::kUserChanged, &LobbyScene::RefreshUserUI);
class Registrations {
public:
    explicit Registrations(mirel2d::Ref* owner) : m_owner(owner) {}
    ~Registrations() { clear(); }
    Registrations(const Registrations&) = delete;
    Registrations& operator=(const Registrations&) = delete;

    /// The handler's argument says which message it is for. A damaged one gets there only with `Body::Part`. Each
    /// call adds a handler, also one that is there already.
    template <Body needed = Body::Whole, std::derived_from<mirel2d::Ref> T, class Message>
    void message(void (T::*handler)(const Message&)) {
        add(MsgId::of<Message>, readingFor<needed>(handler));
    }
    /// The same for an answer that ends the waiting as it arrives, also when it is damaged.
    template <Body needed = Body::Whole, std::derived_from<mirel2d::Ref> T, class Message>
    void answer(void (T::*handler)(const Message&)) {
        add(MsgId::of<Message>, endingTheWait(readingFor<needed>(handler)));
    }
    /// For a message whose arrival says it all.
    template <std::derived_from<mirel2d::Ref> T>
    void message(int id, void (T::*handler)()) {
        add(id, [owner = static_cast<T*>(m_owner), handler](char*, int) { return (owner->*handler)(), true; });
    }

    /// A name is observed once, however often it is asked for.
    template <std::derived_from<mirel2d::Ref> T>
    void notification(std::string_view name, void (T::*observer)(mirel2d::Ref* posted)) {
        mirel2d::NotificationCenter::getInstance()->addObserver(m_owner, observer, name);
    }

    /// For a scene, which outlives its visits. These take all that the owner has, however it was registered.
    void clearMessages();
    void clear();

private:
    template <Body needed, class T, class Message>
    FrameHandler readingFor(void (T::*handler)(const Message&)) const {
        return reading<Message>(needed, std::bind_front(handler, static_cast<T*>(m_owner)));
    }
    void add(int id, FrameHandler handler);

    mirel2d::Ref* m_owner;
};

inline void postNotification(std::string_view name, mirel2d::Ref* object = nullptr) {
    mirel2d::NotificationCenter::getInstance()->postNotification(name, object);
}
