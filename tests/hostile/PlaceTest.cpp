/*
 * Compares what allPlaces() lists with the classes declared in the headers under ZURIV_CLASSES, so
 * that a popup or scene class without a place fails here. The expected classes are read from
 * source text, which makes the way a declaration is written matter.
 */
#include "tests/hostile/Place.h"

#include "mirel2d/base/ClassName.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <iostream>
#include <set>

namespace {

/// The classes of the game that derive from `base` and from which nothing derives.
std::set<std::string> finalKindsOf(const std::string& base) {
    std::multimap<std::string, std::string> derived;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(ZURIV_CLASSES)) {
        std::ifstream header(entry.path().extension() == ".h" ? entry.path() : "");
        for (std::string line; std::getline(header, line);) {
            char name[80], parent[80];
            // Both names must be on one line: "class A final : public B" gives A and B, but "class
            // A: public B" gives nothing, since `%79s` swallows the colon.
            if (std::sscanf(line.c_str(), "class %79s%*[ final]: public %79[A-Za-z0-9_]", name, parent) == 2)
                derived.emplace(parent, name);
        }
    }
    std::set<std::string> kinds;
    // With nothing derived from it, `base` itself would be the result.
    const std::function<void(const std::string&)> collect = [&](const std::string& name) {
        if (!derived.contains(name))
            kinds.insert(name);
        for (auto [child, end] = derived.equal_range(name); child != end; ++child)
            collect(child->second);
    };
    collect(base);
    return kinds;
}

TEST(Places, NoSceneOrPopupIsLeftOut) {
    std::set<std::string> popups;
    std::set<SCENE> scenes;
    for (const Place& place : allPlaces()) {
        if (place.popup)
            popups.insert(mirel2d::classNameOf(*place.popup));
        else
            scenes.insert(place.ground.scene);
    }
    EXPECT_THAT(popups, testing::ContainerEq(finalKindsOf("BaseZ4Popup"))) << "tests/hostile/Place.cpp lists them";
    // Places hold a SCENE value and no scene class, so just the numbers can be compared.
    EXPECT_EQ(scenes.size(), finalKindsOf("cSceneBase").size());
    std::cout << allPlaces().size() << " places: " << scenes.size() << " scenes, " << popups.size() << " popups\n";
}

} // namespace
