// A player's eyes and hands for the self-play and the tests: waits until something is seen, then taps it.
#pragma once
#include <functional>
#include <string>

namespace Hands {

// Runs the game until it holds. Fails, saying what did not come, after `patience` real seconds; after 5 if an error was
// logged, or if a message stands there that nobody closes.
void WaitFor(const std::string& description, const std::function<bool()>& condition);
void WaitForScene(const std::string& name);
void WaitForAnswers();                      // "Connecting" would keep the next tap to itself
void WaitToSee(const std::string& widget);  // by name or path; it has also come to rest
void Tap(const std::string& widget);
void WaitForWave();  // a stage's monsters stand there

inline double patience = 60;
inline std::string picture;                 // where the place is drawn in which nothing went on
inline std::function<std::string()> error;  // the first one logged

// The steps of the road to play, for whoever begins further on.
void RestartGame();                           // the title, as after a start of the game on this data folder's phone
void SignInAsGuest();                         // from the first frame to the characters
void WaitForCharacterSelect();                // the title has left
void MakeCharacter(const std::string& name);  // in the place on show, and into play

}  // namespace Hands
