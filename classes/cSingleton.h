#pragma once

#include <utility>

/// The one object of a plain class: made at first use, and gone after `purgeSharedClass` until it is used again.
template <class T>
class cSingleton {
public:
    static T* sharedClass() {
        if (!m_pInstance)
            m_pInstance = new T();
        return m_pInstance;
    }

    /// The object if there is one. For destructors, which must not bring it back.
    static T* existing() { return m_pInstance; }

    static void purgeSharedClass() { delete std::exchange(m_pInstance, nullptr); }

protected:
    static inline T* m_pInstance = nullptr;
};

/// The same for a reference-counted class, whose object is released rather than deleted.
template <class T>
class cRefSingleton : public cSingleton<T> {
public:
    static void purgeSharedClass() {
        if (T* instance = std::exchange(cSingleton<T>::m_pInstance, nullptr))
            instance->release();
    }
    static void purgeSharedClassNull() { purgeSharedClass(); }
};
