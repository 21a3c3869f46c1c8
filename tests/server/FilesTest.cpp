/*
 * Checks that a download from the test server can resume at an offset and then brings just the
 * missing rest.
 */
#include "server/files/Files.h"

#include "net/HttpTransfer.h"
#include "tests/support/TestServer.h"

#include <gtest/gtest.h>

namespace server {
namespace {

TEST(Files, ADownloadGoesOnWhereItBrokeOff) {
    const std::string archive = "0123456789";
    TestServer server;
    auto& files = server.service<Files>();
    files.serve("/archive", archive);
    HttpTransfer transfer{.address = files.baseAddress() + "/archive"};
    // From 6 the rest is "6789". At 10 nothing is missing, which still counts as done.
    for (const size_t had : {0, 6, 10}) {
        transfer.resumeFrom = had;
        std::string rest;
        EXPECT_TRUE(transfer.runInto(rest).done()) << had;
        EXPECT_EQ(rest, archive.substr(had));
    }
}

} // namespace
} // namespace server
