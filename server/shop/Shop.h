/*
 * Declares the service that answers purchase requests, with buy() as the handler of the message
 * and sell() as the decision behind it.
 */
#pragma once

#include "platform_common/ShopCodes.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"

struct ShopInfo;

namespace server {

class Accounts;
class Catalogue;
class Items;
class Mail;

/// Sells the catalogue's offers for game money.
class Shop {
public:
    explicit Shop(Server& server);

private:
    void buy(Account& player, const PROTO_REQ_MOBILE_BUY_GOODS& request);
    // Call it inside a transaction: it can fail after the money is taken.
    PurchaseResult sell(Account& player, int offerId, bool direct);
    bool hasOrAwaitsPremium(const Account& player, const ShopInfo& offer) const;

    Store& m_store;
    Accounts& m_accounts;
    const Catalogue& m_catalogue;
    Items& m_items;
    Mail& m_mail;
};

} // namespace server
