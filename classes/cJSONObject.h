#pragma once

#include "z4/text/TextView.h"

#include <cstdint>
#include <string>

struct cJSON;

/// One item of a JSON document, with reads that give false, and leave their result alone, when what is asked for is
/// missing or of another type. A wrapper filled by `getParamObject` must not outlive the one that owns the
/// document.
class cJSONObject {
public:
    /// A member's name, in any letter case, or an index into an array.
    struct Key {
        Key(const char* memberName) : name(memberName) {}
        Key(const std::string& memberName) : name(memberName.c_str()) {}
        Key(int arrayIndex) : index(arrayIndex) {}

        const char* name = nullptr;
        int index = -1;
    };

    cJSONObject() = default;
    cJSONObject(const cJSONObject&) = delete;
    cJSONObject& operator=(const cJSONObject&) = delete;
    virtual ~cJSONObject() { clear(); }

    void clear() { set(nullptr, false); }
    /// With `owned`, the item is the root of a document that this object frees.
    void set(cJSON* item, bool owned);
    /// A byte order mark is passed over. The empty text changes nothing; any other failure leaves no item.
    bool parse(Utf8View text);
    /// About where a text that `parse` refuses stops being JSON: "line 3, column 14".
    static std::string placeOfMistake(Utf8View text);

    bool isValid() const { return m_item != nullptr; }
    cJSON* getItem() const { return m_item; }
    /// Null when there is none.
    cJSON* getObjectItem(Key key) const;
    /// -1 for anything but an array.
    int getArraySize() const;
    /// Steps through an array: from an empty `element` to the first, and from each to the one after it. False at
    /// the end, with `element` empty again. An index would have to count its way there each time.
    bool getNextElement(cJSONObject& element) const;

    bool getParamObject(Key key, cJSONObject& out) const;
    bool getParamString(Key key, std::string& out) const;
    /// Fractions are dropped, and a number that is too large becomes the nearest that fits.
    bool getParamInt(Key key, int& out) const;
    /// The same. Whole numbers read by `parse` are exact over all 64 bits.
    bool getParamInt64(Key key, std::int64_t& out) const;

    /// The item as JSON without blanks; empty when there is none.
    std::string toString() const;

private:
    cJSON* m_item = nullptr;
    bool m_owned = false;
};
