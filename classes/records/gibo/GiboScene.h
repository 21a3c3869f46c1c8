#pragma once

#include "flow/cSceneBase.h"

/// The lists of the player's own and of professional game records, a page at a time.
class GiboScene : public cSceneBase {};
