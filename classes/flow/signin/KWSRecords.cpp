/*
 * Turns the SDK's JSON into records: jsonParse picks the object to read, and each read copies its
 * members, handing nested objects to the read of the nested record.
 */
#include "flow/signin/KWSRecords.h"

#include "cJSONObject.h"

namespace {

/// A member that is no text reads as the empty one.
void readSdkText(const cJSONObject& item, const char* key, std::string& field) {
    // Presence is tested first, so that only a member of the wrong type clears the field, not an
    // absent one.
    if (item.getObjectItem(key) && !item.getParamString(key, field))
        field.clear();
}

} // namespace

void KWSBase::jsonParse(Utf8View text, const char* key) {
    cJSONObject root;
    cJSONObject own;
    // For KWSResult, {"result": {"code": 5}} and {"code": 5} both give code 5. A null key reads
    // nothing.
    if (key && root.parse(text))
        read(root.getParamObject(key, own) ? own : root);
}

void KWSResult::read(const cJSONObject& item) {
    readSdkText(item, "domain", domain);
    item.getParamInt("code", code);
    readSdkText(item, "message", message);
    // The same member may be an object: then the message has just been emptied, and its content
    // goes to the detail fields.
    if (cJSONObject detail; item.getParamObject("message", detail)) {
        detail.getParamInt("errorCode", detailCode);
        readSdkText(detail, "errorMessage", detailMessage);
    }
}

void KWSChannel::read(const cJSONObject& item) {
    readSdkText(item, "value", value);
    readSdkText(item, "packageName", packageName);
    readSdkText(item, "channelCode", channelCode);
    readSdkText(item, "idKey", idKey);
}

void KWSChannelConnectOptionType::read(const cJSONObject& item) {
    item.getParamInt("value", value);
    readSdkText(item, "optionName", optionName);
}

void KWSChannelConnectOption::read(const cJSONObject& item) {
    cJSONObject member;
    if (item.getParamObject("type", member))
        type.read(member);
    if (item.getParamObject("channel", member))
        channel.read(member);
    readSdkText(item, "playerID", playerID);
    readSdkText(item, "channelID", channelID);
    readSdkText(item, "region", region);
}
