#include "room/online/RoomGeneral.h"
