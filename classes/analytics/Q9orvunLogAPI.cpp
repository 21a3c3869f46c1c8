/*
 * Packs an event into JSON and hands it to the login SDK. Send nests the event's own fields under
 * "I_LogDes" and adds the ids and the account. SendGameLog takes these parts out again and passes
 * the nested object on as serialized text. The remaining functions write times and counts as text
 * for use in fields.
 */
#include "analytics/Q9orvunLogAPI.h"

#include "SingletonPack.h"
#include "flow/QuarvelinMgr.h"

#include <picojson.h>

#include <ctime>

std::string ConvertLogTime(int64_t seconds) {
    const std::time_t time = seconds;
    std::tm local;
    char text[25];
    // A four-digit year needs 19 characters and the terminator. If localtime_r fails or the text
    // does not fit, the length is 0 and the buffer's content is not used.
    return {text, localtime_r(&time, &local) ? std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &local) : 0};
}

void Q9orvunLogAPI::Send(int logId, int detailId, std::initializer_list<Field> description) const {
    // JSON numbers are doubles here, so integers are exact up to 2^53.
    const auto number = [](int64_t value) { return picojson::value(static_cast<double>(value)); };
    picojson::object fields;
    for (const auto& [key, value] : description) {
        const std::string* text = std::get_if<std::string>(&value);
        fields[key] = text ? picojson::value(*text) : number(std::get<int64_t>(value));
    }
    picojson::object event{{"I_LogDes", picojson::value(fields)},
                           {"I_LogId", number(logId)},
                           {"I_LogDetailId", number(detailId)},
                           {"I_PCSeq", picojson::value(m_strPCSeq)},
                           {"I_ConnectIP", picojson::value("0")}};
    SendGameLog(event);
}

void Q9orvunLogAPI::SendGameLog(picojson::object& event) {
    // operator[] adds a missing key as null, which is why the event is not const; get then throws
    // on the null. A missing "I_LogDes" does not throw but is sent as "null".
    const auto logId = static_cast<int>(event["I_LogId"].get<double>());
    const auto detailId = static_cast<int>(event["I_LogDetailId"].get<double>());
    KWMgr()->quarvelinSLog(logId, detailId, event["I_PCSeq"].get<std::string>(), event["I_LogDes"].serialize());
}

void Q9orvunLogAPI::ConvertLogCommaCnt(const std::map<int, int>* counts, Z4String* text) {
    if (!counts || !text)
        return;
    text->clear();
    for (const auto& [key, count] : *counts)
        text->AppendFormat("%s%d-%d", text->empty() ? "" : ",", key, count);
}

void Q9orvunLogAPI::ConvertLogCommaCntValue(const std::map<int, std::pair<int, int>>* counts, Z4String* text) {
    if (!counts || !text)
        return;
    text->clear();
    for (const auto& [key, pair] : *counts)
        text->AppendFormat("%s%d-%d-%d", text->empty() ? "" : ",", key, pair.first, pair.second);
}
