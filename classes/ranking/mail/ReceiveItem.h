/*
 * A list row that owns a copy of its mail and turns its button into a request for the goods.
 */
#pragma once

#include "platform_common/records/ShopRecords.h"
#include "ui/layer/CCZ4UILayerEx.h"

/// One mail in the mail box.
class ReceiveItem : public CCZ4UILayerEx {
public:
    static ReceiveItem* simpleUI(const MAIL_DATA& mail);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void ClearUI(const MAIL_DATA& mail);
    void Receive();

    MAIL_DATA m_mail{};
};
