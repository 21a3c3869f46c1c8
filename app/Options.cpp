/*
 * Turns the command line into an Options value or refuses it as a whole. Options::parse walks the
 * arguments once, sets the two flags itself and hands each other option, with the argument after
 * it, to readValue. That stores the value and reports whether it is usable; one refusal ends the
 * parse, and what was stored so far is dropped.
 */
#include "Options.h"

#include "mirel2d/render/Image.h"

#include <charconv>
#include <cstdio>
#include <string_view>

namespace {

/// A number above 0 that is the whole text.
template <class Number>
std::optional<Number> positive(std::string_view text) {
    // The end check refuses a tail and from_chars takes no plus sign: "12" gives 12, but "12px",
    // "+5" and "" give nothing. Written as !(value > 0), the test also stops a NaN, which
    // from_chars can read into a double.
    Number value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || !(value > 0))
        return std::nullopt;
    return value;
}

bool readSize(std::string_view text, Options& options) {
    const size_t cross = text.find('x');
    if (cross == text.npos)
        return false;
    // A bad half becomes 0, which the minimum below refuses: "480x" gives 480 and 0. A second x
    // stays in the height's text and spoils it.
    options.width = positive<int>(text.substr(0, cross)).value_or(0);
    options.height = positive<int>(text.substr(cross + 1)).value_or(0);
    return std::min(options.width, options.height) > 0 &&
           std::max(options.width, options.height) <= mirel2d::Image::kMaxSide;
}

bool readValue(std::string_view option, std::string_view value, Options& options) {
    if (option == "--size")
        return readSize(value, options);
    if (option == "--shot")
        return !(options.shot = value).empty();
    if (option == "--setting")
        return !(options.setting = value).empty();
    if (option == "--agent")
        return !(options.agent = value).empty();
    if (option == "--frames")
        return (options.frames = positive<int>(value)).has_value();
    if (option == "--seconds")
        return (options.seconds = positive<double>(value)).has_value();
    return false;
}

} // namespace

const char* const Options::kUsage = R"(Usage: zuriv [OPTION]...
  --size WxH       the screen in pixels (480x880)
  --offscreen      open no window, as happens by itself without a display
  --shot FILE.png  save the last picture (offscreen: zuriv.png)
  --frames N       end after N frames
  --seconds S      end after S seconds (offscreen: when the login screen or the lobby stands)
  --setting NAME   print the value of a setting
  --agent FILE     let a test harness ask about the screen, through this Unix socket
  --help           show this
In the window the mouse is the finger and Escape is the back key.
)";

std::optional<Options> Options::parse(std::span<char* const> arguments) {
    Options options;
    for (size_t i = 0; i < arguments.size(); ++i) {
        // Held here because ++i below moves on to the value, while the message has to name the
        // option.
        const char* option = arguments[i];
        if (std::string_view(option) == "--offscreen") {
            options.offscreen = true;
        } else if (std::string_view(option) == "--help") {
            options.help = true;
        } else if (++i == arguments.size() || !readValue(option, arguments[i], options)) {
            std::fprintf(stderr, "zuriv: %s is unknown or lacks a good value\n", option);
            return std::nullopt;
        }
    }
    return options;
}
