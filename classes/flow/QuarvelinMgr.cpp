#include "flow/QuarvelinMgr.h"

QuarvelinMgr::QuarvelinMgr() = default;

QuarvelinMgr::~QuarvelinMgr() = default;
