#include "server/Services.h"

#include "server/accounts/Channels.h"
#include "server/ai/AIGames.h"
#include "server/ai/Hints.h"
#include "server/files/Files.h"
#include "server/games/Estimates.h"
#include "server/house/HouseGames.h"
#include "server/house/HouseManners.h"
#include "server/house/HousePlay.h"
#include "server/master/Master.h"
#include "server/records/OwnRecords.h"
#include "server/records/ProRecords.h"
#include "server/shop/Refills.h"
#include "server/shop/Shop.h"

namespace server {

void startServices(Server& server) {
    server.service<Master>();
    server.service<Channels>();

    // PENDING(facade): profiles, rankings

    server.service<Shop>();
    server.service<Refills>();
    server.service<OwnRecords>();
    server.service<ProRecords>();

    server.service<AIGames>();
    server.service<Hints>();

    // PENDING(state): community

    server.service<Estimates>();
    server.service<HouseManners>();
    server.service<HousePlay>();
    server.service<HouseGames>();

    // Last, because whoever waits for the server to be ready asks for a file.
    server.service<Files>();
}

} // namespace server
