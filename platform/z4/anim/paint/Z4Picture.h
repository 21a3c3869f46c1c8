#pragma once

#include "z4/anim/paint/Z4ArtAtlas.h"
#include "z4/anim/paint/Z4Shape.h"

#include <string>

/// A shape and its place in the atlas.
class Z4Picture {
public:
    /// Shapes that look the same have the same key, and are painted once for all files.
    Z4Picture(std::string key, Z4Shape shape) : m_key(std::move(key)), m_shape(std::move(shape)) {}

    const Z4Shape& shape() const { return m_shape; }

    /// Paints it when need be. A `detail` above 1 is for showing it enlarged.
    const Z4ArtAtlas::Entry& inAtlas(int detail = 1) {
        Z4ArtAtlas& atlas = Z4ArtAtlas::instance();
        if (m_generation != atlas.generation() || m_detail != detail) {
            m_entry = atlas.find(m_key, m_shape, detail);
            m_generation = atlas.generation();
            m_detail = detail;
        }
        return m_entry;
    }

private:
    std::string m_key;
    Z4Shape m_shape;
    Z4ArtAtlas::Entry m_entry;
    unsigned m_generation = 0;
    int m_detail = 1;
};
