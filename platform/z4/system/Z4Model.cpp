#include "z4/system/Z4Model.h"

#include <utility>

#include "mirel2d/base/Log.h"

namespace {

Z4Model::Loader s_loader;

} // namespace

mirel2d::RefPtr<Z4Model> Z4Model::Model(const std::string& path) {
    mirel2d::RefPtr<Z4Model> model = s_loader ? s_loader(path) : nullptr;
    if (!model)
        mirel2d::log("%s: not a model that can be loaded", path.c_str());
    return model;
}

void Z4Model::setLoader(Loader loader) {
    s_loader = std::move(loader);
}
