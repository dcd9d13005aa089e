#include "game/net/older/WWW.h"

#include "engine/data/Format.h"

void WWWForm::AddField(const std::string& fieldName, const std::string& value) {
    LogData += Format("ValueName: {0}, value(string) :{1}\n", fieldName, value);
    m_WWWForm.push_back({fieldName, value});
}
void WWWForm::AddField(const std::string& fieldName, int i) {
    LogData += Format("ValueName: {0}, value(int) :{1}\n", fieldName, i);
    m_WWWForm.push_back({fieldName, std::to_string(i)});
}
void WWWForm::AddBinaryData(const std::string& fieldName, const std::string& contents) {
    LogData += Format("ValueName: {0}, value(byte) :{1}\n", fieldName, contents.size());
    m_WWWForm.push_back({fieldName, contents});
}
