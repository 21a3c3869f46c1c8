/*
 * Writes the record to a temporary file, has a GNU Go process load and score it, and polls until
 * it answers or breaks.
 */
#include "tests/support/GnuGoScore.h"

#include "server/engine/GnuGo.h"
#include "server/engine/Gtp.h"
#include "server/engine/GtpProcess.h"
#include "tests/support/TempDir.h"
#include "z4/system/Z4Thread.h"

#include <fstream>

std::string gnuGosScoreOf(const std::string& sgf) {
    const TempDir folder;
    const std::string file = folder.path() + "game.sgf";
    // The temporary stream closes at the end of this statement, so the file is complete before
    // loadsgf reads it.
    std::ofstream(file) << sgf;
    server::GtpProcess gnuGo({server::GnuGo::installedProgram(), "--mode", "gtp", "--quiet"});
    gnuGo.send({"loadsgf " + file, "final_score"});
    auto answers = gnuGo.poll();
    for (; !answers && !gnuGo.broken(); answers = gnuGo.poll())
        z4Sleep(10);
    return server::gtp::words(answers.value().back()).at(0);
}
