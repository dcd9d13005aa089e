#include "game/core/records/XmlManager.h"

#include "engine/data/Files.h"
#include "engine/data/Xml.h"

std::string& XmlManager::m_strFilePath() {
    static std::string folder = Files::ContentFolder() + "/resources/XmlData/";
    return folder;
}

void XmlManager::Read(const std::string& strFileName, const std::function<XmlData&()>& next) {
    auto text = Files::Read(m_strFilePath() + strFileName);
    if (!text) Fail("there is no " + strFileName);
    for (auto& element : XmlNode::Parse(*text, strFileName).Children()) {
        XmlData& record = next();
        int field = 0;
        for (auto& child : element.Children()) record.m_arrContents[field++] = child.Text();
    }
}

static std::string Escape(const std::string& text) {
    std::string safe;
    for (char c : text)
        if (c == '<')
            safe += "&lt;";
        else if (c == '&')
            safe += "&amp;";
        else
            safe += c;
    return safe;
}

void XmlManager::CreateXml(const std::string& strFileName, const std::string& strNodeName, const XmlData& pInfo,
                           const List<std::string>& tInfo_contents) {
    std::string xml = R"(<?xml version="1.0" encoding="utf-8" standalone="yes"?>)";
    xml += "\n<" + strFileName + ">\n  <" + strNodeName + ">\n";
    for (int i = 0; i < tInfo_contents.Count(); i++)
        xml += "    <" + tInfo_contents[i] + ">" + Escape(pInfo.m_arrContents[i]) + "</" + tInfo_contents[i] + ">\n";
    Files::Write(m_strFilePath() + strFileName + ".xml", xml + "  </" + strNodeName + ">\n</" + strFileName + ">\n");
}
