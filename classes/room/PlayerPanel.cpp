/*
 * Keeps one player's card in step with the content handed to it. Each call to show compares that
 * content with what was last shown and redraws only the groups that differ: name and badges, flag,
 * or clock face; the numbers are redone on any change. The control names are built from the
 * stone's colour, so the same code serves both cards. A default-constructed panel has no layer and
 * ignores show.
 */
#include "room/PlayerPanel.h"

#include "facade/GameSystemMgr.h"
#include "text/CCZ4FontEx.h"
#include "ui/NationFlag.h"
#include "ui/ShownName.h"
#include "ui/widgets/cImgNumber.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr int kLargestNameSize = 17;
constexpr int kSmallestNameSize = 13;
// The clock has two digits for the minutes.
constexpr int kMostMinutes = 99;

} // namespace

// The layer is used at once and must not be null here. Showing empty content at the end replaces
// whatever the art holds with a blank card.
PlayerPanel::PlayerPanel(CCZ4UILayer* ui, eStone colour) : m_ui(ui), m_colour(colour) {
    if (auto* pulse = ui->getControlAs<CCZ4Sprite>(control("<scene>hurry%d")))
        pulse->setAniPlayLoop(true);
    show({});
}

std::string PlayerPanel::control(const char* format) const {
    return formatText(format, m_colour);
}

void PlayerPanel::show(const Content& content) {
    // An empty m_shown equals no content, so the first call always gets through, even with default
    // content.
    if (!m_ui || m_shown == content)
        return;
    const bool isNew = !m_shown;
    // On the first call there is nothing older to refer to, so the new content stands in for it
    // and isNew forces each group to be drawn.
    const Content& old = m_shown ? *m_shown : content;
    if (isNew || old.nickname != content.nickname || old.grade != content.grade || old.rating != content.rating)
        showPlayer(content);
    if (isNew || old.nation != content.nation)
        UpdateNationUI(content.nation);
    // The main clock's seconds are left out, as only the digits depend on them. Byoyomi is
    // compared with its seconds, so the face is redone whenever those change.
    if (isNew || old.toMove != content.toMove || old.byoyomi != content.byoyomi ||
        old.lastSeconds != content.lastSeconds)
        showFace(content);
    showNumbers(content);
    // Stored last, because the reference to the old content points into m_shown.
    m_shown = content;
}

void PlayerPanel::showPlayer(const Content& content) {
    if (auto* name = m_ui->getControlAs<CCZ4FontEx>(control("<text>player%d"))) {
        const std::string nickname = shownName(content.nickname);
        name->setText(nickname);
        // A name too long even for the smallest size is set to that size and cut to the label's
        // width with dots.
        if (!GameSystemMgr::Z4FontSetAutoSize(name, kLargestNameSize, kSmallestNameSize)) {
            name->setFontSize(kSmallestNameSize);
            name->setTextCanonical(nickname, name->getContentSize().width, "...");
        }
    }
    // Sprite and label share one name after their prefixes. An empty text hides the sprite and
    // clears the label.
    const auto showBadge = [&](const std::string& name, const std::string& text) {
        GameSystemMgr::ShowZ4Sprite(m_ui, "<scene>" + name, !text.empty());
        GameSystemMgr::SetFontString(m_ui, "<text>" + name, text);
    };
    showBadge(control("grade%d"), content.grade);
    showBadge(control("player%d_rate"), content.rating);
}

void PlayerPanel::UpdateNationUI(int nation) {
    showNationFlag(m_ui, m_colour, nation);
}

void PlayerPanel::showFace(const Content& content) {
    const bool black = m_colour == STONE_BLACK;
    if (auto* face = m_ui->getControlAs<CCZ4Sprite>(black ? "<scene>time2" : "<scene>time")) {
        // The scene name is put together from three facts: black without byoyomi, waiting for the
        // opponent, gets "notime_left_d", while white to move in byoyomi gets "time_right".
        const std::string scene = formatText("%s_%s%s", content.byoyomi ? "time" : "notime",
                                             black ? "left" : "right", content.toMove ? "" : "_d");
        face->setSceneWithName(scene.c_str(), false);
    }
    CCZ4Sprite* pulse = GameSystemMgr::ShowZ4Sprite(m_ui, control("<scene>hurry%d"), content.lastSeconds);
    if (pulse && content.lastSeconds)
        pulse->playAnimation();
    for (const char* number : {"<imgNum>remaining%d_1", "<imgNum>remaining%d_2"})
        GameSystemMgr::ShowNode(m_ui, control(number), content.byoyomi.has_value());
}

void PlayerPanel::showNumbers(const Content& content) {
    // Negative time is raised to zero before the remainder is taken, which would otherwise be
    // negative too. 125 seconds become the digits 0, 2, 0, 5. Only the minutes are capped, so 6100
    // seconds show as 99 minutes and 40 seconds.
    const int seconds = std::max(content.seconds, 0) % 60;
    const int minutes = std::clamp(content.seconds / 60, 0, kMostMinutes);
    const std::pair<const char*, int> clock[] = {{"<imgNum>min_%d_1", minutes / 10},
                                                 {"<imgNum>min_%d_2", minutes % 10},
                                                 {"<imgNum>sec_%d_1", seconds / 10},
                                                 {"<imgNum>sec_%d_2", seconds % 10}};
    for (const auto& [format, digit] : clock) {
        const std::string name = control(format);
        if (auto* number = m_ui->getControlAs<cImgNumber>(name))
            number->setMultiSceneName(content.lastSeconds ? "clock_hurry" : "clock");
        GameSystemMgr::SetImgNumberToAString(m_ui, name, digit, content.toMove);
    }
    // Without byoyomi these digits keep their old values, which does not show, as showFace hides
    // them.
    if (const auto& byoyomi = content.byoyomi) {
        GameSystemMgr::SetImgNumberToAString(m_ui, control("<imgNum>remaining%d_1"), byoyomi->periods,
                                             content.toMove);
        GameSystemMgr::SetImgNumberToAString(m_ui, control("<imgNum>remaining%d_2"), byoyomi->seconds,
                                             content.toMove);
    }
    GameSystemMgr::SetImgNumber(m_ui, m_colour == STONE_BLACK ? "<imgNum>player_black" : "<imgNum>player_white",
                                content.captures);
}
