/*
 * Lists the offered channels as rows and rebuilds the whole list at each kChannelsChanged. The
 * lobby opens the popup right after asking for the channels, without waiting, so the first fill
 * may work on old data and the notification then brings the new.
 */
#include "lobby/ChannelPopup.h"

#include "lobby/ChannelItem.h"
#include "lobby/LobbyScene.h"
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "state/ClientChannelMgr.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

using namespace mirel2d;

namespace {

constexpr const char* kChannelArt = "spr/popup3.z4spr";

} // namespace

ChannelPopup* ChannelPopup::createPopup() {
    return makePopup<ChannelPopup>({kChannelArt, "server"}, [](ChannelPopup& popup) {
        popup.m_listening.notification(LobbyScene::kChannelsChanged, &ChannelPopup::RefreshChannelUI);
        popup.SetUI();
    });
}

void ChannelPopup::SetUI() {
    auto* list = getControlAs<CCZ4ScrollLayer>("<scroll>1");
    if (!list)
        return;
    list->removeAllItems();
    list->lockUpdateItem();
    // The loop ends at the first null. A channel that is not offered is passed over and does not
    // end it.
    for (int index = 0; const CHANNELINFO* channel = GetClientChannelMgr()->GetChannelInfo(index); ++index) {
        if (ChannelItem::isOffered(*channel))
            list->addItem(ChannelItem::simpleUI(kChannelArt, "list", *channel));
    }
    list->unlockUpdateItem();
    // Rows are counted, not channels, so the text also shows when there are channels but none is
    // offered.
    GameSystemMgr::ShowZ4Font(this, "<text>empty", list->getItemCount() == 0);
}

void ChannelPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command, {{kCloseCommand, [&] { OnClickClose(); }}});
}

void ChannelPopup::OnClickClose() {
    if (m_closeActionType != ePopupActionType::None)
        return closePopup();
    // Without a closing animation of its own, it flies off the top of the screen.
    setButtonTouchDisable(true);
    // closePopup waits for the end of the one-second move; with the buttons already off, a second
    // press cannot start another.
    getUINode()->runAction(Sequence::create({Ease::create(Curve::ElasticIn, MoveBy::create(1, {0, 800}), 0.4f),
                                             CallFunc::create([this] { closePopup(); })}));
}
