#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

#include <array>
#include <string>
#include <vector>

class ResizeScrollLayer;
class RoomBase;

/// Reports a room's game, or what somebody said there, with the room's chat attached. It also leads to the call for
/// an administrator.
class RoomReportPopup : public BaseZ4Popup {
public:
    static constexpr char kArt[] = "spr/basic_popup.z4spr";
    static inline RoomReportPopup* s_instance = nullptr;

    static RoomReportPopup* simpleUI(int roomNum);
    /// Closes the open one, whose report has been sent.
    static void OutSideClose();

    void onCommand(mirel2d::Ref*, const char* command) override;

private:
    enum ReportType { kNoReport, kPlayReport, kTalkReport };
    enum Field { kType, kTarget, kReason, kFieldCount };

    struct Choice {
        std::string text;
        std::string userId = {}; ///< of a target
    };
    struct DropDown {
        ResizeScrollLayer* layer = nullptr;
        std::vector<Choice> choices;
        int chosen = -1;
    };

    bool InitUI(int roomNum);
    void ChangeReportType(ReportType type);
    std::vector<Choice> Speakers() const;
    /// Nothing is chosen then, and the field shows the text of that id.
    void Offer(Field field, std::vector<Choice> choices, const char* promptId);
    void Choose(Field field, int index);
    /// Opens that list and closes the others; kFieldCount closes all.
    void OpenOnly(Field open);
    void Toggle(Field field);

    void SendPlayReport();
    void SendTalkReport();
    void CallAdministrator();

    int m_roomNum = 0;
    ReportType m_type = kNoReport;
    std::array<DropDown, kFieldCount> m_fields;
    InstanceMark<RoomReportPopup> m_mark{this};
};
