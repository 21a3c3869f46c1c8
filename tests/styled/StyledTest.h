/*
 * Lets tests put styled labels on a dark layer and read back how their letters were laid out.
 * add() hangs a new label below ground, which the stage shows. linesOf() goes through lettersOf(),
 * which has the label parse its style before the letters are fetched, and then cuts them into
 * lines.
 */
#pragma once

#include "mirel2d/scene/LayerColor.h"
#include "tests/support/Stage.h"
#include "text/CCZ4FontEx.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

/// A dark screen to put styled labels on.
class StyledTest : public testing::Test {
protected:
    static constexpr const char* kFont = "font/NanumGothic.ttf";
    static constexpr mirel2d::Color4B kSlate{32, 40, 52, 255};

    StyledTest() { CCZ4FontEx::SetToolTipUnderLine(true); } // as the game does

    /// With a box, the text starts in its top left corner.
    CCZ4FontEx* add(const std::string& text, mirel2d::Size box = {}, mirel2d::Vec2 at = {100, 400},
                    float size = 20) {
        CCZ4FontEx* label = CCZ4FontEx::fontWithFile(kFont, size);
        if (!box.isEmpty())
            label->setLayoutContent(box, CCZ4FontEx::kAlignLeft, CCZ4FontEx::kVertTop);
        label->setText(text);
        label->setPosition(at);
        ground->addChild(label);
        return label;
    }

    static const cLetterList& lettersOf(CCZ4FontEx* label) {
        label->SetStyleFontParse();
        return label->getStyleFont().getLetters();
    }

    /// What each line shows, from left to right.
    static std::vector<std::string> linesOf(CCZ4FontEx* label) {
        const cLetterList& letters = lettersOf(label);
        std::vector<std::string> lines;
        // Both ends of a range count, hence size() - 1 here and <= below. Hidden letters add
        // nothing, so a line of hidden letters alone yields an empty string.
        for (const auto [first, last] : letters.GetSplitRect(0, letters.size() - 1)) {
            lines.emplace_back();
            for (int index = first; index <= last; ++index)
                lines.back() += letters.get(index)->hidden ? "" : letters.text(index, index);
        }
        return lines;
    }

    Stage stage{{.launchGame = false}};
    // Must stay declared after stage, since its initialiser already calls stage.show().
    mirel2d::Node* ground = stage.show(mirel2d::LayerColor::create(kSlate));
};
