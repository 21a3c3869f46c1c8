#pragma once

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

/// For either end of a connection that carries frames.
inline void prepareGameSocket(int descriptor) {
    const auto set = [descriptor](int level, int option, int value) {
        setsockopt(descriptor, level, option, &value, sizeof value);
    };
    // Frames are small and whole. Without this, the second of two waits for the first to be acknowledged.
    set(IPPROTO_TCP, TCP_NODELAY, 1);
    // A line may die without a word. The system asks after a silent peer, and gives up one that acknowledges
    // nothing. That must leave an absent player most of the minute in which a game is lost.
    constexpr int kSilenceSeconds = 10, kSecondsBetweenQuestions = 5, kMostSecondsWithoutAnswer = 20;
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, kSilenceSeconds);
    set(IPPROTO_TCP, TCP_KEEPINTVL, kSecondsBetweenQuestions);
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, kMostSecondsWithoutAnswer * 1000);
}
