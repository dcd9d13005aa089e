// Requests that show no waiting window and are not repeated. A form also lists its fields as readable text.
#pragma once
#include "engine/net/Http.h"
#include "game/core/Game.h"

struct WWWForm {
    std::string LogData;
    FormFields m_WWWForm;
    void AddField(const std::string& fieldName, const std::string& value);
    void AddField(const std::string& fieldName, int i);
    void AddBinaryData(const std::string& fieldName, const std::string& contents);
};

class WWW {
public:
    explicit WWW(const std::string& url) : m_WWW(Http::Get(url)) {}
    WWW(const std::string& url, const WWWForm& form) : m_WWW(Http::Post(url, form.m_WWWForm)) {}
    WWW(const std::string& url, const std::string& postData, const FormFields& headers = {})
        : m_WWW(Http::Post(url, {{"", postData}}, {}, headers)) {}

    std::shared_ptr<HttpRequest> m_WWW;  // await it for the answer
    bool isDone() const { return m_WWW->Done(); }
    float progress() const { return m_WWW->Progress(); }
    const std::string& url() const { return m_WWW->url; }
    const std::string& error() const { return m_WWW->Answer().error; }  // empty on success
    const std::string& text() const { return m_WWW->Answer().body; }
    static std::string EscapeURL(const std::string& s) { return Http::Encode(s); }
};
