// The program's side of a scenario: the real application in a process of its own.
#pragma once

inline constexpr char kUnderTest[] = "--under-test";
inline constexpr int kSocket = 3;        // leads to the driver
inline constexpr int kFaultStatus = 99;  // or more: of a process that crashed

// Replies: whether it still runs, what was printed, what was wrong, the state.
inline constexpr char kRunning[] = "running";
inline constexpr char kEnded[] = "ended";

int RunUnderTest(int argc, char** argv);
