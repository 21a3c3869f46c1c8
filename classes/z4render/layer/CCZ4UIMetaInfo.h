#pragma once

#include "z4/text/TextView.h"

#include <functional>
#include <map>
#include <set>
#include <string>

struct cJSON;

/// The settings that an artist attaches to a UI in "<meta>" tracks; known to its users as CCZ4UILayer::CMetaInfo.
///
///     {"timeline":  {"tracknames": "all", "exclude": ["<btn>close"]},
///      "loopscene": {"tracknames": ["<scene>spinner"]},
///      "property":  {"trackhide": ["<btn>more"], "backcolorlayer": "0,0,0,200"}}
class CCZ4UIMetaInfo {
public:
    enum class ePolicy {
        Timeline,  ///< Linked controls stay hidden until their track starts.
        LoopScene, ///< Scene controls loop for ever.
    };

    /// The tracks that a policy holds for, by their exact names.
    class CPolicyInfo {
    public:
        void Add(const cJSON* policy);
        bool isMatch(Utf8View name) const;
        void clear() { *this = {}; }

    private:
        using Names = std::set<std::string, std::less<>>;

        static void _addDataWithJSON(Names& names, const cJSON* array);
        static bool _isMatch(const Names& names, Utf8View name);

        bool m_all = false;
        Names m_trackNames;
        Names m_excluded;
    };

    /// Adds to what is there. False, and no change, for anything but a JSON object.
    bool load(Utf8View json);
    bool matchPolicy(ePolicy policy, Utf8View name) const;
    /// Names are compared without letter case. A value that is no string comes as JSON text, an array without its
    /// brackets. False, with `value` untouched, when there is no such property.
    bool getProperty(Utf8View name, std::string& value, bool remove = false);
    void clear() { *this = {}; }

private:
    void _addPropertyWithJSON(const cJSON* object);

    CPolicyInfo m_timeline;
    CPolicyInfo m_loopScene;
    std::map<std::string, std::string> m_properties; ///< By lower-case name.
};
