/*
 * Takes a game connection from the version greeting to an account that is online, and back to
 * away. A member is found by token and a guest is made anew; both end in admit, which raises
 * admitting, signingIn and signedIn in turn around the acceptance. An account in use leads to a
 * refusal and a claim, which takeOver can redeem on the same connection. Session and account point
 * at one another, and carryOver and detach keep the two pointers in step.
 */
#include "server/accounts/SignIn.h"

#include "platform_common/AccountCodes.h"
#include "platform_common/Protocol.h"
#include "platform_common/records/LoginRecords.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/Channels.h"

namespace server {
namespace {

constexpr size_t kLongestToken = 64;
constexpr const char* kServerFull = "The server is full. Please try again later.";

void refuseSignIn(Session& session, LoginRefusal code, std::string_view why = {}) {
    RES_SV_LOGIN_REFUSE refusal;
    refusal.set_code(code);
    refusal.set_msg(wireText(why));
    session.send(refusal);
}

template <class Acceptance>
void sendAcceptance(const Account& account, const Admission& admission, Acceptance acceptance) {
    LOGININFO info{};
    info.group = static_cast<int16_t>(account.channel.group);
    info.channel = static_cast<int16_t>(account.channel.number);
    info.receivesNotes = admission.receivesNotes;
    acceptance.set_logininfo(recordBytes(info));
    account.send(acceptance);
}

} // namespace

SignIn::SignIn(Server& server) : m_server(server), m_accounts(server.service<Accounts>()) {
    server.on(this, &SignIn::signInMember, Session::Port::Game);
    server.on(this, &SignIn::signInGuest, Session::Port::Game);
    server.on(this, &SignIn::takeOver, Session::Port::Game);
    server.on(this, &SignIn::logOut, From::HeldBack);
    server.on<PROTO_SV_NETWORK_CONDITION>([](Account& player, const auto& probe) { player.send(probe); });

    server.connected.subscribe([this](Session& session) { greet(session); });
    server.disconnected.subscribe([this](Session& session) {
        m_claims.erase(&session);
        // Null once detach has parted the two, so a disconnect heard after a take-over does not
        // sign the player out.
        if (session.account)
            signOut(*session.account);
    });
}

void SignIn::greet(Session& session) {
    if (session.port != Session::Port::Game)
        return;
    MSG_SV_CHECKVERSION version;
    version.set_ver(kProtocolVersion);
    session.send(completeFrame(version));
}

// The local login SDK has nobody behind it who could vouch for a player: the token, which is random and kept in the
// player's folder, is the credential. The player id proves nothing, as players show it to each other.
void SignIn::signInMember(Session& session, const REQ_SV_LOGIN_MOBILE& request) {
    if (session.account)
        return;
    const auto asked = readRecord<ASK_LOGININFO_MOBILE>(request.ask_login_info());
    if (!asked || request.game_token().empty() || request.game_token().size() > kLongestToken)
        return refuseSignIn(session, kLoginIncomplete, "The sign-in was incomplete. Please sign in again.");

    Account& account = m_accounts.member(request.game_token());
    const Channel channel = Channels::orDefault({asked->ticket.group_no, asked->ticket.chan_no});
    // A connection that is already closing does not count as use: the sign-in goes on, and admit
    // clears the old one away.
    if (account.session && !account.session->isClosing()) {
        m_claims[&session] = {&account, channel};
        return refuseSignIn(session, kLoginElsewhere);
    }
    bool hasPlace = m_server.makePlace();
    // Subscribers may turn hasPlace to true; guests are not given this second chance.
    if (!hasPlace)
        seekingPlace(account, hasPlace);
    if (!hasPlace)
        return refuseSignIn(session, kLoginIncomplete, kServerFull);
    admit(session, account, channel);
}

void SignIn::signInGuest(Session& session, const REQ_SV_GUEST_LOGIN& request) {
    if (session.account)
        return;
    if (!m_server.makePlace())
        return refuseSignIn(session, kLoginIncomplete, kServerFull);
    admit(session, m_accounts.newGuest(), Channels::orDefault({request.group_no(), request.chan_no()}));
}

// The request names an id, but only the sign-in that was refused on this connection says whose account it may take.
void SignIn::takeOver(Session& session, const REQ_SV_LOGIN&) {
    if (session.account)
        return;
    // Taken out, not just looked up: a claim serves for one attempt.
    const auto claim = m_claims.extract(&session);
    if (!claim || !m_accounts.byKey(claim.mapped().account->key))
        return refuseSignIn(session, kLoginIncomplete,
                            "This server knows no passwords. Please use the Sign in button.");
    admit(session, *claim.mapped().account, claim.mapped().channel);
}

void SignIn::admit(Session& session, Account& account, Channel channel) {
    if (account.session) {
        account.send(Frame(MsgId::SV_OTHER_LOGIN));
        account.session->close();
    }
    // Presence decides here, not the session, since detach can leave an account online without a
    // connection. Services that saw it online thus hear signedOut before the new stay begins.
    if (account.presence != Account::Presence::Away)
        signOut(account);

    // The account has no connection yet, so the refusal goes to the session. signOut raises no
    // event here, as the account is away, but it removes a guest made for this attempt.
    if (!m_accounts.number(account)) {
        refuseSignIn(session, kLoginIncomplete, kServerFull);
        return signOut(account);
    }
    account.channel = channel;
    // Set before admitting is raised: until Online is set near the end, a signOut passes without
    // signedOut.
    account.presence = Account::Presence::HeldBack;
    carryOver(account, session);
    sendOwnState(account);

    Admission admission;
    admitting(account, admission);
    // The account stays HeldBack and attached, so that logOut, registered for From::HeldBack, can
    // still end the stay.
    if (admission.isHeldBack)
        return;
    signingIn(account);
    if (account.isGuest()) {
        sendAcceptance(account, admission, RES_SV_GUEST_LOGIN());
    } else {
        RES_SV_LOGIN_ACCEPT acceptance;
        acceptance.set_is_mobile_tutorial_flag(true);
        sendAcceptance(account, admission, acceptance);
    }
    account.presence = Account::Presence::Online;
    signedIn(account);
}

void SignIn::sendOwnState(const Account& account) {
    MSG_SV_SERVERINFO time;
    time.set_si(recordBytes(SERVERINFO{{}, calendarTime(epochSeconds())}));
    account.send(time);

    MSG_SV_USERINFO own;
    own.set_is_mydata(true);
    own.set_ui(recordBytes(m_accounts.profile(account)));
    account.send(own);
    m_accounts.sendMoney(account);
}

void SignIn::logOut(Account& player, const REQ_SV_LOGOUT&) {
    // Sent first, because signOut detaches the connection it needs.
    player.send(RES_SV_LOGOUT_ACCEPT());
    loggingOut(player);
    signOut(player);
}

void SignIn::carryOver(Account& account, Session& to) {
    if (account.session)
        account.session->close();
    detach(account);
    account.session = &to;
    to.account = &account;
}

void SignIn::detach(Account& account) {
    // Without a session this does nothing, so callers need not check.
    if (Session* session = std::exchange(account.session, nullptr))
        session->account = nullptr;
}

void SignIn::signOut(Account& account) {
    detach(account);
    // Lets signedOut through once for a stay online: a second call finds Away, and a held-back
    // player was not Online.
    if (std::exchange(account.presence, Account::Presence::Away) == Account::Presence::Online)
        signedOut(account);
    // Last, as the subscribers above still need the account. Callers must not use a guest
    // afterwards.
    if (account.isGuest())
        m_accounts.remove(account);
}

} // namespace server
