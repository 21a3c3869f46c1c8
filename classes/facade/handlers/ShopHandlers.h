#pragma once

// The answers to questions about buying: goods, courses and the problem service.

#include "facade/handlers/AnswerHandler.h"
#include "platform_common/data/DataRecords.h"
#include "records/shop/ShopTab.h"

/// Whether to buy goods.
class ShowBuyNoticeHandler : public AnswerHandler<ShowBuyNoticeHandler> {
public:
    ShowBuyNoticeHandler(int goodsId, bool direct) : m_goodsId(goodsId), m_direct(direct) {}
    void Handler_Yes(mirel2d::Node*);
    void Handler_No(mirel2d::Node*);

private:
    int m_goodsId;
    bool m_direct;
};

/// Whether to look at where the missing money can be had.
class ShowBuyNoticeLackMoneyHandler : public AnswerHandler<ShowBuyNoticeLackMoneyHandler> {
public:
    explicit ShowBuyNoticeLackMoneyHandler(GoodsPayType currency) : m_currency(currency) {}
    void Handler_Yes(mirel2d::Node*);

private:
    GoodsPayType m_currency;
};

class MoveShopPopupHandler : public AnswerHandler<MoveShopPopupHandler> {
public:
    explicit MoveShopPopupHandler(SHOPITEM_TYPE tab) : m_tab(tab) {}
    void Handler_Yes(mirel2d::Node*);

private:
    SHOPITEM_TYPE m_tab;
};

/// Whether a guest wants to sign in before buying. No goes on to the purchase.
class IOSGuestShopBuyHandler : public AnswerHandler<IOSGuestShopBuyHandler> {
public:
    explicit IOSGuestShopBuyHandler(int goodsId) : m_goodsId(goodsId) {}
    void Handler_Yes(mirel2d::Node*) {}
    void Handler_No(mirel2d::Node*);

private:
    int m_goodsId;
};

class OpenShopHandler : public AnswerHandler<OpenShopHandler> {
public:
    void Handler_Yes(mirel2d::Node*) {}
    void Handler_No(mirel2d::Node*) {}
};

/// Whether to buy a course.
class BuyStudyPopupHandler : public AnswerHandler<BuyStudyPopupHandler> {
public:
    explicit BuyStudyPopupHandler(int studyId) : m_studyId(studyId) {}
    void Handler_Yes(mirel2d::Node*);

private:
    int m_studyId;
};

class BuyStudyLackMoneyPopupHandler : public AnswerHandler<BuyStudyLackMoneyPopupHandler> {
public:
    void Handler_Yes(mirel2d::Node*);
};

/// Whether to pay for a try at a problem.
class UserMyosuPayMoneyHandler : public AnswerHandler<UserMyosuPayMoneyHandler> {
public:
    UserMyosuPayMoneyHandler(int group, int stage, bool retry) : m_group(group), m_stage(stage), m_retry(retry) {}
    void Handler_Yes(mirel2d::Node*);

private:
    int m_group;
    int m_stage;
    bool m_retry;
};

// These three are about the problem that is being played.

class UserMyosuRetryPopupHandler : public AnswerHandler<UserMyosuRetryPopupHandler> {
public:
    void Handler_Yes(mirel2d::Node*);
};

class UserMyosuHintPopupHandler : public AnswerHandler<UserMyosuHintPopupHandler> {
public:
    void Handler_Yes(mirel2d::Node*);
};

class UserMyosuExitPopupHandler : public AnswerHandler<UserMyosuExitPopupHandler> {
public:
    void Handler_Yes(mirel2d::Node*);
};
