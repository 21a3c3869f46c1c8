/*
 * Turns the nodes of an animation file into sheets of placed pictures. A sheet's place is settled
 * first, then that of each shape within it; addShape fills a Z4Shape from a PNG or from vector
 * members, derives a key from its looks and adds one piece to the sheet. Decoded PNGs are kept by
 * path in m_pngs, since one picture is asked for several times while a shape is read. The code
 * counts on refuse not coming back: lines after it use the very value that was refused.
 */
#include "z4/anim/read/ArtShapeReader.h"

#include "mirel2d/render/Image.h"
#include "z4/anim/paint/Z4Picture.h"
#include "z4/anim/read/ArtError.h"
#include "z4/anim/read/ArtNode.h"
#include "z4/file/Z4FileUtils.h"

#include <algorithm>

using mirel2d::Rect;
using mirel2d::Vec2;

namespace {

constexpr float kWidestInk = 200;
constexpr float kFarthestGradient = 10;
constexpr size_t kMostStops = 64;
constexpr size_t kLongestText = 200;
constexpr const char* kTitleFont = "RixHeadGulimB.ttf";

// Spreads the colours evenly: three of them lie at 0, 0.5 and 1. A single colour stays at 0, and
// the loop that would divide by zero does not run.
void readColors(const ArtNode& colors, Z4Fill& fill) {
    colors.forEach([&](const ArtNode& color) { fill.stops.push_back({0, color.color()}); });
    if (fill.stops.empty() || fill.stops.size() > kMostStops)
        colors.refuse("must be 1 to " + std::to_string(kMostStops) + " colours");
    for (size_t i = 1; i < fill.stops.size(); ++i)
        fill.stops[i].at = static_cast<float>(i) / static_cast<float>(fill.stops.size() - 1);
}

// Replaces the even spacing, so the colours must have been read before: their number is what the
// places are checked against. Equal neighbours pass, as in 0, 0.5, 0.5, 1.
void readStops(const ArtNode& stops, Z4Fill& fill) {
    std::vector<float> places;
    stops.forEach([&](const ArtNode& at) { places.push_back(at.number(0, 1)); });
    if (places.size() != fill.stops.size() || !std::ranges::is_sorted(places))
        stops.refuse("must be one number for each colour, in rising order");
    for (size_t i = 0; i < places.size(); ++i)
        fill.stops[i].at = places[i];
}

// A text is one colour, a list is evenly spaced colours, and an object can also state stops and
// geometry. A missing node gives a fill without stops, which addShape takes as nothing to paint.
Z4Fill readFill(const ArtNode& node) {
    Z4Fill fill;
    if (node.isText()) {
        fill.stops = {{0, node.color()}};
    } else if (node.isList()) {
        readColors(node, fill);
    } else if (node) {
        readColors(node["colors"], fill);
        if (node["stops"])
            readStops(node["stops"], fill);
        // A centre makes the fill radial and leaves "from" and "to" unread; without one, a
        // "radius" stays unread instead.
        if (node["center"]) {
            fill.from = node["center"].point({}, kFarthestGradient);
            fill.radius = node["radius"].number(0.01f, kFarthestGradient, 0.5f);
        } else {
            fill.from = node["from"].point(fill.from, kFarthestGradient);
            fill.to = node["to"].point(fill.to, kFarthestGradient);
        }
        node.finish();
    }
    return fill;
}

std::optional<Z4Shadow> readShadow(const ArtNode& node) {
    if (!node)
        return std::nullopt;
    const Z4Shadow shadow{node["color"].color(), node["offset"].point({}, kWidestInk),
                          node["blur"].number(0, kWidestInk, 0)};
    node.finish();
    return shadow;
}

void readPath(const ArtNode& node, Z4Shape& shape) {
    auto path = Z4Path::parse(node["path"].text());
    if (!path)
        node["path"].refuse("is no path data of the commands M, L, H, V, C, Q, A and Z");
    shape.kind = Z4Shape::Kind::Path;
    shape.path = std::move(*path);
    shape.view = node["view"] ? node["view"].size() : shape.size;
    // Keeps the divisions below away from zero. Without a "view" the shape's own size is tested,
    // so such a path needs a rectangle of at least 1 by 1.
    if (shape.view.width < 1 || shape.view.height < 1)
        node["view"].refuse("must be at least 1 wide and high");
    // Limits how far the path is stretched on either axis: a view 1 wide in a rectangle 300 wide
    // would be scaled 300 times, above the limit of 200, and is refused.
    if (std::max(shape.size.width / shape.view.width, shape.size.height / shape.view.height) > kWidestInk)
        node["view"].refuse("is too small for the rectangle");
}

void readText(const ArtNode& node, Z4Shape& shape) {
    // Indexed by the result of the choice below, so the anchors must stay in the order of its
    // words: center 0.5, left 0, right 1.
    constexpr float kAnchors[] = {0.5f, 0, 1};
    shape.kind = Z4Shape::Kind::Text;
    shape.text = node["text"].text();
    if (shape.text.size() > kLongestText)
        node["text"].refuse("is too long for a picture; make it a label");
    shape.fontFile = "font/" + (node["font"] ? node["font"].filePath() : kTitleFont);
    // Tests the default font as well as a stated one, while the node is still at hand to name the
    // place.
    if (!Z4FileUtils::IsFileExist(shape.fontFile))
        node["font"].refuse(shape.fontFile + " is missing");
    shape.fontSize = node["fontSize"].number(1, ArtShapeReader::kLargestFont);
    shape.textAnchor = kAnchors[node["align"].choice({"center", "left", "right"})];
}

// The first of text, path and ellipse that is present decides the kind; otherwise it is a
// rectangle with an optional corner radius. Stroke and shine are not read for text, while fill and
// shadow are read for all kinds.
void readVectorShape(const ArtNode& node, Z4Shape& shape) {
    if (node["text"]) {
        readText(node, shape);
    } else {
        if (node["path"])
            readPath(node, shape);
        else if (node["ellipse"].flag())
            shape.kind = Z4Shape::Kind::Ellipse;
        else
            shape.radius = node["radius"].number(0, ArtNode::kFarthest, 0);
        shape.stroke = readFill(node["stroke"]);
        if (node["stroke"])
            shape.strokeWidth = node["strokeWidth"].number(0, kWidestInk, 1);
        if (node["shine"])
            shape.shine = node["shine"].color();
    }
    shape.fill = readFill(node["fill"]);
    shape.shadow = readShadow(node["shadow"]);
}

/// All that decides how a shape looks.
std::string keyOf(const ArtNode& node, const Z4Shape& shape) {
    const ArtNode unmarked = node; // looking must not make a meaningless member count as read
    // The size belongs to the key because the same members give another picture at another size.
    // The position does not: equal shapes in different places get equal keys.
    std::string key = std::to_string(shape.size.width) + 'x' + std::to_string(shape.size.height);
    // A new member that changes the looks must be added here, or shapes that differ only in it
    // would share a key. Nested members, such as a fill's stops, are covered by the JSON of their
    // parent.
    for (const char* member : {"radius", "ellipse", "path", "view", "text", "font", "fontSize", "align", "corner",
                               "fill", "stroke", "strokeWidth", "shine", "shadow"})
        key.append("|").append(unmarked[member].json());
    return key;
}

} // namespace

std::optional<Rect> ArtShapeReader::readFrame(const ArtNode& node) {
    if (node["rect"])
        return node["rect"].rect();
    if (!node["size"])
        return std::nullopt;
    const mirel2d::Size size = node["size"].size();
    // Half the size to each side of the origin: 100 by 40 reaches from (-50, -20) to (50, 20).
    return Rect(-size.center(), size);
}

Z4Sheet ArtShapeReader::readSheet(const ArtNode& node, const std::optional<Rect>& frame) {
    const Rect place = readPlace(node, frame);
    Z4Sheet sheet{place.size.width, place.size.height, place.origin, {}};
    // Without "shapes" the node itself is the one shape and fills the whole sheet.
    if (!node["shapes"])
        addShape(node, place, sheet);
    node["shapes"].forEach([&](const ArtNode& shape) {
        // Inner rectangles count from the sheet's origin, which is added back below: in a sheet at
        // (10, 20), a shape at (5, 5) lands at (15, 25). A shape without a rectangle of its own
        // fills the sheet.
        const Rect inner = readPlace(shape, Rect({}, place.size));
        addShape(shape, {place.origin + inner.origin, inner.size}, sheet);
        shape.finish();
    });
    return sheet;
}

// The node's own "rect" wins over the frame, and the frame over the pixel size of a PNG, which is
// placed at the origin. The inset is then taken off all four sides.
Rect ArtShapeReader::readPlace(const ArtNode& node, const std::optional<Rect>& frame) {
    Rect place;
    if (node["rect"] || frame) {
        place = node["rect"] ? node["rect"].rect() : *frame;
    } else if (node["png"]) {
        const mirel2d::Image& image = *loadPng(node["png"]).image;
        place.size = {static_cast<float>(image.width()), static_cast<float>(image.height())};
    } else if (node["fill"] || node["stroke"] || node["shapes"]) {
        node.refuse(R"(needs a "rect", since what holds it has no size)");
    }
    // Half the shorter side is the limit, so opposite edges can meet but not cross: 100 by 40
    // allows up to 20. A negative inset enlarges the place.
    const float inset =
        node["inset"].number(-ArtNode::kFarthest, std::min(place.size.width, place.size.height) / 2, 0);
    return Rect::fromEdges(place.minX() + inset, place.minY() + inset, place.maxX() - inset, place.maxY() - inset);
}

void ArtShapeReader::addShape(const ArtNode& node, const Rect& place, Z4Sheet& sheet) {
    Z4Shape shape;
    shape.size = place.size;
    if (node["png"])
        readPng(node, shape);
    else
        readVectorShape(node, shape);
    // Tested only after reading, so that the members of a shape that draws nothing are still
    // checked and count as read.
    if (place.isEmpty() || (!shape.png && shape.fill.stops.empty() && shape.stroke.stops.empty()))
        return;
    // A patch may bring another picture under the same name.
    const std::string key = keyOf(node, shape) + (shape.png ? std::to_string(loadPng(node["png"]).hash) : "");
    // The shape is moved away here, so the key must be complete before this line.
    sheet.pieces.push_back({std::make_shared<Z4Picture>(key, std::move(shape)), place});
}

void ArtShapeReader::readPng(const ArtNode& node, Z4Shape& shape) {
    shape.kind = Z4Shape::Kind::Png;
    shape.png = loadPng(node["png"]).image;
    // At most half the shorter side, so that opposite corners do not overlap: a picture of 64 by
    // 40 allows 0 to 20.
    shape.pngCorner = node["corner"].whole(0, std::min(shape.png->width(), shape.png->height()) / 2, 0);
}

// The returned reference stays good while further pictures are loaded, because a std::map does not
// move its entries. The hash is taken from the file's bytes, not from the decoded pixels.
const ArtShapeReader::Png& ArtShapeReader::loadPng(const ArtNode& node) {
    const std::string path = node.filePath();
    if (const auto found = m_pngs.find(path); found != m_pngs.end())
        return found->second;
    const auto bytes = Z4FileUtils::GetFileData(path);
    if (!bytes)
        node.refuse(path + " is missing");
    auto image = mirel2d::Image::decode({reinterpret_cast<const std::uint8_t*>(bytes->data()), bytes->size()},
                                        path + " of \"" + m_fileName + "\", " + node.where() + ',');
    if (!image)
        throw ArtError{};
    // Done before the image is stored, since from then on it is shared as const.
    image->premultiplyAlpha();
    return m_pngs[path] = {std::make_shared<mirel2d::Image>(std::move(*image)), std::hash<std::string>()(*bytes)};
}
