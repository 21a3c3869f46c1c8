/*
 * Draws a number as a row of pictures, one for each digit and one for the point. decimalCharacters
 * scales the value to a whole number, takes its digits and puts the point back in;
 * MakeDecimalNumberLayer then sets a sprite for each character beside the last. A value that
 * cannot be shown gives an empty layer, not null.
 */
#include "betting/DecimalDigits.h"

#include "mirel2d/scene/Layer.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>
#include <cmath>

namespace {

/// Neighbouring digits overlap a little.
constexpr float kDigitAdvance = 0.8f;

std::string decimalCharacters(double value, int decimals) {
    constexpr int kMostDecimals = 9;
    constexpr double kLargest = 1e18;
    constexpr double kBinaryError = 1e-6; // 1.15 times 100 is just under 115
    decimals = std::clamp(decimals, 1, kMostDecimals);
    const double scaled = value * std::pow(10, decimals) + kBinaryError;
    // Written as a negation so that NaN, which fails both comparisons, is turned away too. The
    // upper limit keeps the cast to int64_t in range.
    if (!(scaled >= 0 && scaled < kLargest))
        return {};
    const auto number = static_cast<int64_t>(scaled);
    // Zeros in front ensure a digit before the point. For 0.05 with 2 decimals the number is 5,
    // which has one figure, so 2 + 1 - 1 = 2 zeros make 005 and then 0.05.
    std::string characters(std::max(decimals + 1 - FigureCount(number), 0), '0');
    for (const int digit : IntegerToVector(number))
        characters += static_cast<char>('0' + digit);
    return characters.insert(characters.size() - decimals, ".");
}

} // namespace

int FigureCount(int64_t number) {
    return static_cast<int>(IntegerToVector(number).size());
}

std::vector<int> IntegerToVector(int64_t number) {
    std::vector<int> digits;
    if (number >= 0) {
        for (const char digit : std::to_string(number))
            digits.push_back(digit - '0');
    }
    return digits;
}

mirel2d::Node* MakeDecimalNumberLayer(double value, int decimals, const char* file,
                                      const std::string& scenePrefix) {
    mirel2d::Node* layer = mirel2d::Layer::create();
    float x = 0;
    for (const char character : decimalCharacters(value, decimals)) {
        // A character without a scene is skipped and leaves no gap, since x moves only for a
        // picture that was made and measured.
        if (auto* picture = mirel2d::CCZ4Sprite::spriteSceneWithFile(file, (scenePrefix + character).c_str())) {
            picture->setPosition(x, 0);
            layer->addChild(picture);
            if (mirel2d::Rect bounds; picture->aniGetBoundingRect(&bounds, false))
                x += kDigitAdvance * bounds.size.width;
        }
    }
    // The width is the sum of the advances, the last one included; the height stays 0.
    layer->setContentSize({x, 0});
    return layer;
}
