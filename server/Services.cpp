/*
 * Starts the server's services by asking the server for each type in turn, inside one store
 * transaction. The order of the calls matters at the end of the list, where the services that
 * start games stand.
 */
#include "server/Services.h"

#include "server/accounts/Channels.h"
#include "server/ai/AIGames.h"
#include "server/ai/Hints.h"
#include "server/bets/BetRecords.h"
#include "server/bets/Bets.h"
#include "server/bets/LiveMatch.h"
#include "server/community/Chats.h"
#include "server/community/Notes.h"
#include "server/community/RoomTalk.h"
#include "server/files/Files.h"
#include "server/games/Estimates.h"
#include "server/games/MissedResults.h"
#include "server/house/HouseGames.h"
#include "server/house/HouseManners.h"
#include "server/house/HousePlay.h"
#include "server/master/Master.h"
#include "server/profiles/Deletions.h"
#include "server/profiles/Profiles.h"
#include "server/rankings/Rankings.h"
#include "server/records/OwnRecords.h"
#include "server/records/ProRecords.h"
#include "server/shop/Refills.h"
#include "server/shop/Shop.h"
#include "server/study/Study.h"

namespace server {

void startServices(Server& server) {
    // All tables at once: each commit waits for the disk.
    server.store().transaction([&] {
        // The results are not used: the calls are made for their effect alone. A new service needs
        // a line of its own here to be started with the rest.
        server.service<Files>();
        server.service<Master>();
        server.service<Channels>();

        server.service<Profiles>();
        server.service<Deletions>();

        server.service<Shop>();
        server.service<Refills>();
        server.service<OwnRecords>();
        server.service<ProRecords>();
        server.service<Study>();

        server.service<AIGames>();
        server.service<Hints>();

        server.service<Chats>();
        server.service<Notes>();
        server.service<RoomTalk>();

        server.service<Estimates>();
        server.service<MissedResults>();
        server.service<HouseManners>();
        server.service<HousePlay>();
        server.service<Bets>();
        server.service<BetRecords>();

        // Still ahead of the services that start games, so it is there when the first game begins.
        // A new service that has to hear of games belongs above this point as well.
        server.service<Rankings>();

        // Last, as these start games at once, which the others must hear of.
        server.service<HouseGames>();
        server.service<LiveMatch>();
    });
}

} // namespace server
