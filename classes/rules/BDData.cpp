/*
 * Allocates, zeroes and frees the two global byte buffers for a game's wire forms; g_MakeBDBuffer
 * sets each size together with its pointer.
 */
#include "rules/BDData.h"

#include <algorithm>

std::unique_ptr<std::uint8_t[]> g_pBDBuffer;
int g_nBDBuffer = 0;
std::unique_ptr<std::uint8_t[]> g_pTurnBuffer;
int g_nTurnBuffer = 0;

void g_MakeBDBuffer(int moves, int capturesPerMove) {
    constexpr int headerAndCounting = 3232;
    // For 500 moves with one capture each this is 2000 + 1000 + 3232 = 6232 bytes; the turn buffer
    // gets 2001.
    g_nBDBuffer = moves * int{sizeof(BDMove)} + moves * capturesPerMove * int{sizeof(BDPoint)} + headerAndCounting;
    g_nTurnBuffer = moves * int{sizeof(BDMove)} + 1;
    g_pBDBuffer = std::make_unique<std::uint8_t[]>(g_nBDBuffer);
    g_pTurnBuffer = std::make_unique<std::uint8_t[]>(g_nTurnBuffer);
}

void g_ClearBDBuffer() {
    std::fill_n(g_pBDBuffer.get(), g_nBDBuffer, 0);
    std::fill_n(g_pTurnBuffer.get(), g_nTurnBuffer, 0);
}

void g_DeleteBDBuffer() {
    g_pBDBuffer.reset();
    g_pTurnBuffer.reset();
    g_nBDBuffer = g_nTurnBuffer = 0;
}
