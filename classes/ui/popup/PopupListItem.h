#pragma once

#include "ui/layer/CCZ4UILayerEx.h"

#include <string>

class PopupListUI;

/// One choice of a drop-down list: "<text>item_text" shows it, and "<btn>bg" chooses it.
class PopupListItem : public CCZ4UILayerEx {
public:
    /// Autoreleased; null when the file or the multi-scene is missing. The list is not owned.
    static PopupListItem* CreateItem(const char* file, const char* multiScene, PopupListUI* list, int index,
                                     Utf8View text);
    bool initItem(const char* file, const char* multiScene, PopupListUI* list, int index, Utf8View text);

    const std::string& getText() const { return m_text; }
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI();

    PopupListUI* m_list = nullptr;
    int m_index = 0;
    std::string m_text;
};
