#include "mirel2d/scene/Sprite.h"

#include "mirel2d/base/Log.h"
#include "mirel2d/render/Image.h"
#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/render/Texture.h"
#include "mirel2d/storage/FileUtils.h"

#include <map>

namespace mirel2d {
namespace {

std::shared_ptr<Texture> sharedTexture(const std::string& fileName) {
    static std::map<std::string, std::weak_ptr<Texture>> s_inUse;

    const std::string path = FileUtils::fullPathForFilename(fileName);
    if (path.empty()) {
        log("picture %s is missing", fileName.c_str());
        return nullptr;
    }
    if (auto texture = s_inUse[path].lock())
        return texture;
    std::optional<Image> image = Image::load(path);
    if (!image)
        return nullptr;
    auto texture = std::make_shared<Texture>(std::move(*image));
    s_inUse[path] = texture;
    return texture;
}

} // namespace

Sprite* Sprite::create(const std::string& fileName) {
    return makeInitialized<Sprite>(&Sprite::initWithFile, fileName);
}

Sprite* Sprite::createWithTexture(std::shared_ptr<Texture> texture) {
    return makeInitialized<Sprite>(&Sprite::initWithTexture, std::move(texture));
}

bool Sprite::initWithFile(const std::string& fileName) {
    if (!initWithTexture(sharedTexture(fileName)))
        return false;
    m_fileName = fileName;
    return true;
}

bool Sprite::initWithTexture(std::shared_ptr<Texture> texture) {
    if (!texture)
        return false;
    m_texture = std::move(texture);
    m_fileName.clear();
    setAnchorPoint({0.5f, 0.5f});
    setTextureRect(Rect(0, 0, m_texture->width(), m_texture->height()));
    return true;
}

void Sprite::setTextureRect(const Rect& pixels) {
    if (!m_texture)
        return;
    const float width = m_texture->width();
    const float height = m_texture->height();
    m_texCoords = {pixels.minX() / width, pixels.minY() / height, pixels.size.width / width,
                   pixels.size.height / height};
    if (m_texture->format() == Texture::Format::Target) {
        m_texCoords.origin.y = 1 - m_texCoords.origin.y;
        m_texCoords.size.height = -m_texCoords.size.height;
    }
    setContentSize(pixels.size);
}

void Sprite::draw(Renderer* renderer, const Mat4& transform, uint32_t /*flags*/) {
    if (!m_texture || m_texture->isLost())
        return;
    m_drawTransform = transform;
    m_command.init(getGlobalZOrder());
    m_command.func = [this] { onDraw(); };
    renderer->addCommand(&m_command);
}

void Sprite::onDraw() const {
    QuadBatch::instance().addRect(m_texture.get(), m_drawTransform, {{}, getContentSize()}, m_texCoords,
                                  Color4B::from(getColor(), getOpacity()),
                                  m_blend == kBlendStraightAlpha ? kBlendPremultiplied : m_blend);
}

} // namespace mirel2d
