// make_sounds RECIPES FOLDER: makes the game's sounds from assets/sounds.txt, which describes the recipes.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <numbers>
#include <random>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

namespace fs = std::filesystem;

namespace {

using Samples = std::vector<double>;

// It has to stay an int of 32 bits, because writeWav puts it into the header with the size of its
// type.
constexpr int kRate = 44100;
constexpr double kTurn = 2 * std::numbers::pi;
/// After this many time constants a sound has died away.
constexpr double kDecaysToSilence = 7;
/// All sounds are brought to this level, measured over their loudest moment, unless that takes them above the peak.
constexpr double kLoudness = 0.14;
constexpr double kLoudestMomentSeconds = 0.04;
/// Below this a telephone's speaker is next to silent, so it does not count.
constexpr double kLowestHeardHertz = 400;
constexpr double kHighestPeak = 0.85;

// Rounds down. A negative time has no valid result, which is why readStep refuses a negative start
// or decay.
std::size_t samplesIn(double seconds) {
    return static_cast<std::size_t>(seconds * kRate);
}

double peakOf(const Samples& samples) {
    double peak = 0;
    for (const double sample : samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

// The whole grows when the part reaches past its end and is never cut. Where sounds overlap they
// add up, so the sum may exceed 1 until gainFor scales it.
void mixInto(Samples& whole, const Samples& part, double start, double level) {
    const std::size_t first = samplesIn(start);
    whole.resize(std::max(whole.size(), first + part.size()));
    for (std::size_t i = 0; i < part.size(); ++i)
        whole[first + i] += part[i] * level;
}

/// What is struck rises within a period or two, and then dies away.
Samples struck(double hertz, double decay, auto wave) {
    Samples samples(samplesIn(decay * kDecaysToSilence));
    // The shorter limit wins: at 440 Hz with a decay of 0.5, 2 / 440 = 0.0045 seconds is less than
    // 0.01. The rise makes the first sample 0, so the sound starts without a click.
    const double rise = std::min(decay / 50, 2 / hertz);
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const double time = static_cast<double>(i) / kRate;
        samples[i] = wave(time) * (1 - std::exp(-time / rise)) * std::exp(-time / decay);
    }
    return samples;
}

Samples tone(double hertz, double decay) {
    return struck(hertz, decay, [&](double time) { return std::sin(kTurn * hertz * time); });
}

/// White noise through a broad resonance; the same for the same frequency.
Samples noise(double hertz, double decay) {
    std::minstd_rand chance(static_cast<unsigned>(hertz));
    const double damping = std::exp(-kTurn * hertz / 4 / kRate);
    double last = 0, beforeLast = 0;
    // The wave ignores the time and keeps its state between calls, so it relies on struck calling
    // it once for each sample, in order.
    Samples samples = struck(hertz, decay, [&](double) {
        const double white = 2.0 * chance() / chance.max() - 1;
        const double next = white + damping * (2 * std::cos(kTurn * hertz / kRate) * last - damping * beforeLast);
        // The difference to the value two samples back removes a constant offset as well as the
        // very highest frequencies.
        const double bandPassed = next - beforeLast;
        beforeLast = std::exchange(last, next);
        return bandPassed;
    });
    Samples scaled;
    // The resonance changes the level with the frequency. Scaling the peak to 1 makes a step's
    // level mean much the same for noise as for a tone.
    mixInto(scaled, samples, 0, 1 / peakOf(samples));
    return scaled;
}

/// espeak-ng writes a WAV file of 16-bit samples at half our rate.
Samples speech(const std::string& words) {
    // The usual WAV header has 44 bytes, which the loop below reads as if they were 22 samples.
    constexpr std::size_t kHeaderSamples = 22;
    // The words go between quotes in a shell command, so a quote or any other sign could change
    // that command. The unsigned type matters because isalpha is undefined for negative values.
    if (!std::ranges::all_of(words, [](unsigned char letter) { return std::isalpha(letter) || letter == ' '; }))
        throw std::runtime_error("only letters can be said");
    FILE* voice = popen(("espeak-ng --stdout -z -v en-us+f3 -s 160 '" + words + "'").c_str(), "r");
    Samples spoken;
    for (std::int16_t sample; voice && std::fread(&sample, sizeof sample, 1, voice) == 1;)
        spoken.push_back(sample / 32768.0);
    // The order matters: pclose is called only for a pipe that was opened, and its result tells
    // whether the program failed.
    if (!voice || pclose(voice) != 0 || spoken.size() <= kHeaderSamples)
        throw std::runtime_error("espeak-ng says nothing");
    Samples samples;
    // Doubles the rate by putting the mean between neighbours: a, b, c become a, (a + b) / 2, b,
    // (b + c) / 2. The last sample has no neighbour and is dropped.
    for (std::size_t i = kHeaderSamples; i + 1 < spoken.size(); ++i)
        samples.insert(samples.end(), {spoken[i], (spoken[i] + spoken[i + 1]) / 2});
    // It may begin in the middle of a wave, which clicks.
    const std::size_t rise = std::min(samplesIn(0.01), samples.size());
    for (std::size_t i = 0; i < rise; ++i)
        samples[i] *= static_cast<double>(i) / rise;
    return samples;
}

struct Step {
    double start = 0;
    std::string what;
    // In hertz for a tone or noise, but a factor for an earlier recipe. Speech leaves it at 1.
    double pitch = 1;
    double level = 1;
    double decay = 0;
    std::string words;
};

struct Recipe {
    double loudness = 1;
    std::vector<Step> steps;
};

using Recipes = std::map<std::string, Recipe>;

// A tone reads as start, kind, hertz, level and decay: "0.5 tone 880 0.3 0.2". Since only finished
// recipes are known, none can contain itself, and render is sure to end.
Step readStep(std::istringstream& line, const Recipes& known) {
    Step step;
    line >> step.start >> step.what;
    if (step.what == "say")
        std::getline(line >> std::ws, step.words);
    else if (step.what == "tone" || step.what == "noise")
        line >> step.pitch >> step.level >> step.decay;
    else if (known.contains(step.what))
        line >> step.pitch >> step.level;
    else
        throw std::runtime_error('"' + step.what + "\" is no earlier recipe");
    // A missing number fails the stream, and so does "say" without words.
    if (!line || step.start < 0 || step.pitch <= 0 || step.decay < 0)
        throw std::runtime_error("cannot read the step: " + line.str());
    return step;
}

Recipes readRecipes(const char* path) {
    std::ifstream file(path);
    Recipes recipes;
    std::pair<std::string, Recipe> current;
    for (std::string text; std::getline(file, text);) {
        std::istringstream line(text.substr(0, text.find('#')));
        if ((line >> std::ws).eof())
            continue;
        if (text.starts_with(' ')) {
            current.second.steps.push_back(readStep(line, recipes));
            continue;
        }
        // A new heading stores the recipe before it. The first heading stores an empty one without
        // a name, which main skips. For a repeated name the first recipe stays.
        recipes.insert(std::exchange(current, {}));
        std::getline(line, current.first, ':');
        if (double loudness; line >> loudness)
            current.second.loudness = loudness;
    }
    // No heading follows the last recipe, so it is stored here.
    recipes.insert(current);
    return recipes;
}

Samples render(const Recipes& recipes, const std::string& name, double pitch) {
    Samples whole;
    for (const Step& step : recipes.at(name).steps) {
        // Factors multiply on the way down: a step of 440 Hz in a recipe used at pitch 2 sounds at
        // 880. Speech is not affected.
        const double at = step.pitch * pitch;
        const Samples part = step.what == "say"     ? speech(step.words)
                             : step.what == "tone"  ? tone(at, step.decay)
                             : step.what == "noise" ? noise(at, step.decay)
                                                    : render(recipes, step.what, at);
        mixInto(whole, part, step.start, step.level);
    }
    return whole;
}

Samples withoutLows(Samples samples) {
    const double kept = std::exp(-kTurn * kLowestHeardHertz / kRate);
    double last = 0, result = 0;
    for (double& sample : samples)
        sample = result = kept * (result + sample - std::exchange(last, sample));
    return samples;
}

double gainFor(const Samples& samples) {
    // Two passes cut the lows more steeply. Only the loudness is judged by this copy; the peak
    // below is taken from the sound itself.
    const Samples heard = withoutLows(withoutLows(samples));
    const std::size_t window = samplesIn(kLoudestMomentSeconds);
    double energy = 0, most = 0;
    for (std::size_t i = 0; i < heard.size(); ++i) {
        // A running sum over the last 1764 samples: each new one enters and the one that falls out
        // of the window is taken off.
        energy += heard[i] * heard[i] - (i < window ? 0 : heard[i - window] * heard[i - window]);
        most = std::max(most, energy);
    }
    if (!(most > 0))
        throw std::runtime_error("a sound is silent");
    // The smaller gain wins. With a level of 0.28 and a peak of 2, loudness would allow 0.5, but
    // the peak only 0.85 / 2 = 0.425.
    return std::min(kLoudness / std::sqrt(most / window), kHighestPeak / peakOf(samples));
}

void writeWav(const fs::path& path, const Samples& samples, double gain) {
    fs::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    // Each number is written with the size and byte order it has in memory, so its type decides
    // the layout. WAV expects the low byte first.
    const auto put = [&](auto... numbers) { (file.write(reinterpret_cast<char*>(&numbers), sizeof numbers), ...); };
    const auto bytes = static_cast<std::uint32_t>(samples.size() * 2);
    const std::uint16_t pcm = 1, channels = 1, frameBytes = 2, bits = 16;
    file << "RIFF";
    // The size of all that follows this field: 36 bytes of header and the samples.
    put(bytes + 36);
    file << "WAVEfmt ";
    put(16, pcm, channels, kRate, kRate * frameBytes, frameBytes, bits);
    file << "data";
    put(bytes);
    // The gain keeps peaks at 0.85 or below, so the result stays within 16 bits.
    for (const double sample : samples)
        put(static_cast<std::int16_t>(std::lround(sample * gain * INT16_MAX)));
    if (!file.flush())
        throw std::runtime_error("cannot write " + path.string());
}

} // namespace

int main(int argc, char** argv) try {
    if (argc != 3) {
        std::fputs("usage: make_sounds RECIPES FOLDER\n", stderr);
        return 2;
    }
    const Recipes recipes = readRecipes(argv[1]);
    for (const auto& [name, recipe] : recipes) {
        // Recipes whose name has no extension are only parts for others and get no file.
        if (!fs::path(name).has_extension())
            continue;
        const Samples samples = render(recipes, name, 1);
        // The recipe's loudness can only lower the sound, since a factor above 1 would break the
        // limit on the peak.
        writeWav(fs::path(argv[2]) / name, samples, gainFor(samples) * std::min(recipe.loudness, 1.0));
    }
} catch (const std::runtime_error& error) {
    std::fprintf(stderr, "%s: error: %s\n", argv[1], error.what());
    return 1;
}
