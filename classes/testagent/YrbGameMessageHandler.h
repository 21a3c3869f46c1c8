#pragma once

#include "testagent/YrbResult.h"

/// The receivers that are there from the start: two samples, with which a harness can try the line.
class YrbGameMessageHandler {
public:
    static std::map<std::string, ReceiverFunction> getReceivers() {
        return {{"SampleCheatMethod", sampleCheatMethod}, {"SampleMethod", sampleMethod}};
    }

    static YrbResult::Handle sampleMethod(const std::string&) {
        return YrbResultBuilder(true, "sucess to execute 'SampleMethod'")
            .put("test map key", "test map value")
            .add("test key")
            .build();
    }
    static YrbResult::Handle sampleCheatMethod(const std::string&) {
        return YrbResultBuilder(true, "sucess to execute 'SampleCheatMethod'")
            .put("TestCheatKey", "TestCheatValue")
            .add("Test")
            .build();
    }
};
