// Posts forms to the game server: one at a time for each address, again and again until an answer comes or the request
// is given up.
#pragma once
#include "engine/data/Json.h"
#include "engine/net/Http.h"
#include "game/core/Game.h"

// Gets the text of the answer. An exception that it throws is logged and reported to the server; what it has changed by
// then stays.
using EchoFunction = std::function<void(const std::string& answer)>;

class WWWUtility {
public:
    // Sends the form, and waits until its answer was handled or the request given up. The request goes on even if the
    // task that waits for it ends. A second request to an address that has not answered yet ends at once.
    static Task CreateWWW(std::string url, FormFields form, EchoFunction onAnswer = {}, bool waitsForTurn = false);
    static Task Post(std::string script, FormFields form, EchoFunction onAnswer = {}) {
        return CreateWWW(Url(script), std::move(form), std::move(onAnswer));
    }
    // For requests that differ in their forms, or must not be lost: waits until the address is free.
    static Task PostQueued(std::string script, FormFields form, EchoFunction onAnswer) {
        return CreateWWW(Url(script), std::move(form), std::move(onAnswer), true);
    }

    // Like `CreateWWW`, but the request ends with the task that runs it. With `waitsForTurn` no other request can use
    // the address until the answer comes. With `mayBeMissing` it ends at once if the server has no such script.
    static Task Run(std::string url, FormFields form, EchoFunction onAnswer, bool waitsForTurn = false,
                    bool mayBeMissing = false);

    // Returns the part of an answer under `root`. If it holds an error code, shows that code's message and throws.
    static JSONNode Open(const std::string& answer, std::string_view root);

    // Renews the account's unique id, while other requests wait. Tries once: if that fails, the old id stays valid.
    static Task UUIDChange();
    static std::string Url(std::string_view script);  // returns the full address of a script such as "Login/ServerList"
    // For when the character leaves: open requests are not sent again, and their answers are ignored.
    static void AbandonOpenRequests();

    // Called if an `EchoFunction` has thrown.
    static inline std::function<void(const std::string& why)> onAnswerHandlingFailed;
    // Called when a request has failed `patience` times: tells the player, and leads him out of play.
    static inline std::function<void()> onRequestGivenUp;

    static inline int patience = 90;           // tries before a request is given up
    static inline int CoroutineCount = 0;      // posts whose answer has not come yet
    static inline bool m_bUUIDChange = false;  // the unique id is being renewed

    // Both leave play without telling the server, for example because it does not answer.
    static void ExitGame();
    static void ReturnToCharacterScreen();

private:
    static TaskOf<HttpAnswer> Try(const std::string& url, FormFields& form);  // posts the form once
};

// The tag that some requests carry, made from the key of the login answer.
class CEncryption {
public:
    static inline std::string EncryptionKey;
    static int createEncode(const std::string& encryptionKey, int data);
    static int createEncode(int data) { return createEncode(EncryptionKey, data); }
};

// Tells the server of a failure. Answers, ids and keys are never part of it.
class EmailSender {
public:
    static void ErrorPush(const std::string& errorString, const std::string& stackTrace = {});
};
