#pragma once

namespace mirel2d {

/// How many pixels of a window make one of the desktop's points: 2 where all is drawn twice as large. Known once
/// the video system has started. Always 1 where the system itself enlarges windows.
float desktopScale();

} // namespace mirel2d
