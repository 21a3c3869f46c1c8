#pragma once

#include "tests/support/Stage.h"
#include "z4render/label/CCZ4Font.h"

/// The text of the visible label of that name that is drawn last.
inline std::string labelText(const std::string& name) {
    const auto* label = dynamic_cast<mirel2d::CCZ4Font*>(Stage::find(name));
    return label ? label->getText() : "(no " + name + ")";
}

/// The number that its digits make.
inline int64_t labelAmount(const std::string& name) {
    std::string digits = labelText(name);
    std::erase_if(digits, [](char letter) { return letter < '0' || letter > '9'; });
    return std::stoll(digits);
}
