/*
 * Keeps the renderer from holding a pointer to a destroyed command.
 */
#include "mirel2d/render/CustomCommand.h"

#include "mirel2d/render/Renderer.h"

namespace mirel2d {

CustomCommand::~CustomCommand() {
    if (m_timesQueued > 0)
        Renderer::instance().forget(this);
}

} // namespace mirel2d
