// Plays the game for tests and for `Demo`: waits until something can be seen, then taps it.
#pragma once
#include <functional>
#include <source_location>
#include <string>

namespace Hands {

using Line = std::source_location;  // of the call, which errors name

// Runs the game until `condition` holds. Throws an error that names `description` if this takes more than `patience`
// seconds of real time, or more than 5 seconds after an error was logged or a message appeared that nobody closes.
void WaitFor(const std::string& description, const std::function<bool()>& condition, Line caller = Line::current());
void WaitForScene(const std::string& name, Line caller = Line::current());
void WaitForAnswers();  // waits until the server has answered; taps are ignored while "Connecting" is shown
// Waits for the widget with this name or path, then for open requests.
void WaitToSee(const std::string& widget, Line caller = Line::current());
void Tap(const std::string& widget, Line caller = Line::current());
void WaitForWave(Line caller = Line::current());  // waits until the monsters of a stage have appeared

inline double patience = 60;
inline std::string picture;                 // the file in which `WaitFor` draws the game before it fails; "" for none
inline std::function<std::string()> error;  // returns the first error that was logged, "" if there was none

// The steps from the title screen into play.
void RestartGame();                           // goes to the title, as if the game was started again on the same phone
void SignInAsGuest();                         // goes from the first frame to the character selection
void WaitForCharacterSelect();                // waits until the title screen has gone
void MakeCharacter(const std::string& name);  // makes a character in the chosen free slot, then enters play

}  // namespace Hands
