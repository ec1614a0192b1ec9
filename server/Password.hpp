#pragma once
#include <string>

namespace server {

/// Turns what a player logs in with into what may be stored: salted, and slow to guess (some 50 ms). Never the same
/// text twice.
std::string HashPassword(const std::string& password);
/// Takes the same time whether it fits or not, also for an empty `hash`.
bool CheckPassword(const std::string& password, const std::string& hash);

/// Digits that nobody can guess.
std::string RandomDigits(int count);

}  // namespace server
