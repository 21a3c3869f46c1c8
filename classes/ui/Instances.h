#pragma once

// What others may ask of a popup class without holding a popup.

/// As a base, it counts the living objects of `T` in `T::s_iProcessObjCnt`.
template <class T>
class Counted {
public:
    static inline int s_iProcessObjCnt = 0;

    Counted(const Counted&) = delete;
    Counted& operator=(const Counted&) = delete;

protected:
    Counted() { ++s_iProcessObjCnt; }
    ~Counted() { --s_iProcessObjCnt; }
};

/// As a member, it keeps `T::s_instance` on the newest object. One that dies after a newer one has come leaves the
/// pointer alone.
///
///     static inline MailPopup* s_instance = nullptr;
///     InstanceMark<MailPopup> m_mark{this};
template <class T>
class InstanceMark {
public:
    explicit InstanceMark(T* owner) : m_owner(owner) { T::s_instance = owner; }
    ~InstanceMark() {
        if (T::s_instance == m_owner)
            T::s_instance = nullptr;
    }
    InstanceMark(const InstanceMark&) = delete;
    InstanceMark& operator=(const InstanceMark&) = delete;

private:
    T* m_owner;
};
