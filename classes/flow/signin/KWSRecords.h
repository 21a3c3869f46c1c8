#pragma once

// What the login SDK tells in JSON. A member that is absent leaves its field as it is.

#include "z4/text/TextView.h"

#include <string>

class cJSONObject;

/// Fills the record from the member of its own name, or else from the whole text. A text that is no JSON changes
/// nothing.
class KWSBase {
public:
    virtual ~KWSBase() = default;

    void jsonParse(Utf8View text) { jsonParse(text, ownKey()); }
    void jsonParse(Utf8View text, const char* key);
    virtual void read(const cJSONObject& item) = 0;

private:
    virtual const char* ownKey() const = 0;
};

/// Why a request failed.
struct KWSResult : KWSBase {
    KWSResult() = default;
    explicit KWSResult(Utf8View text) { jsonParse(text); }
    void read(const cJSONObject& item) override;
    const char* ownKey() const override { return "result"; }

    std::string domain;
    int code = -1;
    std::string message;
    /// These two where the message is an object and no text.
    int detailCode = -1;
    std::string detailMessage;
};

struct KWSChannel : KWSBase {
    void read(const cJSONObject& item) override;
    const char* ownKey() const override { return "channel"; }

    std::string value, packageName, channelCode, idKey;
};

struct KWSChannelConnectOptionType : KWSBase {
    void read(const cJSONObject& item) override;
    const char* ownKey() const override { return "type"; }

    int value = -1;
    std::string optionName;
};

/// One way to go on when a channel belongs to another account, or to none yet.
struct KWSChannelConnectOption : KWSBase {
    void read(const cJSONObject& item) override;
    const char* ownKey() const override { return "connectOptions"; }

    KWSChannelConnectOptionType type;
    KWSChannel channel;
    std::string playerID, channelID, region;
};
