#pragma once

// The rows of the problem lobby's second and third tab.

#include "dispatch/Registrations.h"
#include "ui/layer/CCZ4UILayerEx.h"

#include <functional>

struct MyosuInfo;
struct MyosuListInfo;
struct StudyInfo;
struct StudyListInfo;

inline constexpr char kStudyArt[] = "spr/study.z4spr";

/// A row with one button. Its tag is the id or the number of what it shows.
class StudyRow : public CCZ4UILayerEx {
public:
    using Action = std::function<void()>;

    void onCommand(mirel2d::Ref* sender, const char* command) override;

protected:
    template <class Row>
    static Row* make(const char* multiScene, int tag, Action action);
    void showTexts(std::initializer_list<std::pair<const char*, std::string>> textIdsByLabel);
    /// Icon, name and description of a group or a course.
    void showHeading(const auto& listing);

private:
    Action m_action;
};

class MyosuClassItem : public StudyRow {
public:
    static MyosuClassItem* simpleUI(const MyosuListInfo& group, Action open);
};

/// A problem. It opens once those before it are solved.
class MyosuClassSubItem : public StudyRow {
public:
    static MyosuClassSubItem* simpleUI(const MyosuInfo& problem);

private:
    void showProgress(mirel2d::Ref* = nullptr);

    int m_group = 0;
    Registrations m_listening{this};
};

/// A course. While it is for sale, its button offers to buy it.
class StudyClassItem : public StudyRow {
public:
    static StudyClassItem* simpleUI(const StudyListInfo& course, Action open);
};

/// A lesson.
class StudyClassSubItem : public StudyRow {
public:
    static StudyClassSubItem* simpleUI(const StudyInfo& lesson);
};
