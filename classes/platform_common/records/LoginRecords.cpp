/*
 * Builds the login requests and picks the text for a refused channel entry. Each request starts
 * zeroed and gets only the fields its purpose needs: both sign-ins pass on the ticket from the
 * server info, while the request that pushes out another connection carries neither ticket nor
 * password.
 */
#include "platform_common/records/LoginRecords.h"

#include "platform_common/records/UserRecords.h"

ASK_LOGININFO ASK_LOGININFO::signIn(std::u16string_view id, std::u16string_view password,
                                    const Ms_DestServerInfo& server) {
    ASK_LOGININFO request{};
    request.id.set(id);
    request.password.set(password);
    request.siteNo = SITENO_MOBILE;
    request.alwaysOne = 1;
    request.ticket = server.ticket;
    return request;
}

ASK_LOGININFO ASK_LOGININFO::pushOutOtherConnection(std::u16string_view id) {
    ASK_LOGININFO request{};
    request.id.set(id);
    request.pushOut = 1;
    request.siteNo = SITENO_WEB;
    request.alwaysOne = 1;
    return request;
}

ASK_LOGININFO_MOBILE ASK_LOGININFO_MOBILE::signIn(int loginKind, const Ms_DestServerInfo& server) {
    ASK_LOGININFO_MOBILE request{};
    // Login kinds 2 and 3 have site numbers of their own; any other kind falls back to the mobile
    // one.
    request.siteNo = loginKind == 2 ? SITENO_LOGIN_KIND_2 : loginKind == 3 ? SITENO_LOGIN_KIND_3 : SITENO_MOBILE;
    request.ticket = server.ticket;
    return request;
}

const char* ENTERCHANINFO::errorTextKey() const {
    struct Refusal {
        int result;
        const char* key;
    };
    // The keys follow no rule that could be computed from the result: -2 and -12 differ in their
    // prefix, while -1 and -11 share one key. Hence the explicit table.
    static constexpr Refusal kRefusals[] = {
        {-1, "IDSM_SERVER_FULL"},      {-2, "IDSM_ZURIV_MAINSTR_26"},     {-3, "IDSM_ZURIV_MAINSTR_27"},
        {-5, "IDS_ZURIV_MAINSTR_28"},  {kInRoom, "IDS_ZURIV_MAINSTR_30"}, {-11, "IDSM_SERVER_FULL"},
        {-12, "IDS_ZURIV_MAINSTR_26"}, {-13, "IDS_ZURIV_MAINSTR_27"},     {-15, "IDS_ZURIV_MAINSTR_28"},
        {-20, "IDS_CONNECT_ERROR_1"},  {-21, "IDS_CONNECT_ERROR_2"},      {-22, "IDSM_MONEY_ERROR_22"},
        {-30, "IDS_CONNECT_ERROR_3"},  {-31, "IDS_CONNECT_ERROR_4"},      {-32, "IDS_CONNECT_ERROR_5"},
    };
    if (result >= 0)
        return nullptr;
    for (const Refusal& refusal : kRefusals) {
        if (refusal.result == result)
            return refusal.key;
    }
    // A negative result without a row still gets a general text, so null is returned only for
    // results from 0 up.
    return "IDS_ZURIV_MAINSTR_32";
}
