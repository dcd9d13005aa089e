// Plays the game for tests and for `Demo`: waits until something can be seen, then taps it.
#pragma once
#include <functional>
#include <string>

namespace Hands {

// Runs the game until `condition` holds. Fails with `description` after `patience` seconds of real time; after 5 if an
// error was logged, or if a message is open that nobody closes.
void WaitFor(const std::string& description, const std::function<bool()>& condition);
void WaitForScene(const std::string& name);
void WaitForAnswers();                      // while "Connecting" is shown, taps are ignored
void WaitToSee(const std::string& widget);  // by name or path; also waits for answers
void Tap(const std::string& widget);
void WaitForWave();  // until a stage's monsters have appeared

inline double patience = 60;
inline std::string picture;                 // the file in which `WaitFor` draws the game before it fails; "" for none
inline std::function<std::string()> error;  // the first error that was logged

// The steps from the title into play.
void RestartGame();                           // goes to the title, as if the game was started again on the same phone
void SignInAsGuest();                         // from the first frame to the character selection
void WaitForCharacterSelect();                // until the title has gone
void MakeCharacter(const std::string& name);  // in the chosen free place, then enters play

}  // namespace Hands
