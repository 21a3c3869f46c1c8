/*
 * Builds a node tree with a ground, a board and a long run of stones, the last of which carry
 * their move numbers. Every sprite and label goes through place(), which checks it, positions it
 * and hands it to the screen. The order of adding matters, as siblings are drawn in that order.
 */
#include "tests/support/BusyScreen.h"

#include "z4render/label/CCZ4Font.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <stdexcept>
#include <string>

using namespace mirel2d;

namespace {

constexpr int kStones = 298; // ground and board are sprites too
constexpr int kNumberedStones = 100;
constexpr int kLines = 19;
constexpr float kSpacing = 24;
constexpr float kNumberSize = 11;
constexpr Vec2 kMiddle{240, 440};

template <class T>
T* place(Node& screen, T* node, Vec2 position) {
    // Checked before the first use, so that missing art or a missing font ends in an exception
    // with a reason.
    if (!node)
        throw std::runtime_error("the busy screen lacks its art or its font");
    node->setPosition(position);
    screen.addChild(node);
    return node;
}

CCZ4Sprite* addSprite(Node& screen, const char* scene, Vec2 position) {
    return place(screen, CCZ4Sprite::spriteSceneWithFile("spr/busy.z4spr", scene), position);
}

void addNumber(Node& screen, int number, Color4B color, Vec2 position) {
    CCZ4Font* label = place(screen, CCZ4Font::fontWithFile("font/RixHeadGulimB.ttf", kNumberSize), position);
    // The box is one crossing wide and is anchored at its middle, which centres the number on its
    // stone.
    label->setLayoutContent({kSpacing, kSpacing}, CCZ4Font::kAlignCenter, CCZ4Font::kVertCenter);
    label->setAnchorPoint({0.5f, 0.5f});
    label->setTextColor(color);
    label->setText(std::to_string(number));
}

/// The stride shares no factor with the number of points, so the moves scatter and never meet.
Vec2 pointOfMove(int move) {
    constexpr int kStride = 137;
    constexpr int kMiddleLine = kLines / 2;
    const int point = move * kStride % (kLines * kLines);
    const int x = point % kLines, y = point / kLines;
    return kMiddle + Vec2{float(x - kMiddleLine), float(y - kMiddleLine)} * kSpacing;
}

} // namespace

Node* createBusyScreen(bool moving) {
    Node* screen = Node::create();
    addSprite(*screen, "ground", kMiddle);
    addSprite(*screen, "board", kMiddle);
    for (int move = 1; move <= kStones; ++move) {
        const bool black = move % 2 == 1;
        CCZ4Sprite* stone = addSprite(*screen, black ? "black" : "white", pointOfMove(move));
        if (moving) {
            stone->setAniPlayLoop(true);
            stone->playAnimation();
        }
        // With 298 stones and 100 numbers, moves 199 to 298 get a label. Each follows its own
        // stone, so sprites and labels alternate.
        if (move > kStones - kNumberedStones)
            addNumber(*screen, move, black ? Color4B{255, 255, 255, 255} : Color4B{0, 0, 0, 255},
                      pointOfMove(move));
    }
    return screen;
}
