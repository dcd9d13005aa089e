// Reads and writes small tables in XML files. A record is an element with an element for each field; the first is its
// name.
#pragma once
#include "game/core/Game.h"

struct XmlData {
    List<std::string> m_arrContents;
    int m_nArrCount = 0;

    XmlData() = default;
    explicit XmlData(int fields) : m_arrContents(std::size_t(fields)), m_nArrCount(fields) {}
};

struct XmlCompanionInfoIllustrated : XmlData {  // a companion's description, from "CompanionInfo.xml"
    enum eXmlCompanionInfoIllustrated {
        INFO_NAME,
        INFO_TYPE,
        INFO_CHARACTERISTIC,
        INFO_SKILLCHARACTER,
        INFO_PREFERREDPOSITION,
        INFO_END
    };
    using XmlData::XmlData;
};

class XmlManager {
public:
    // Returns the first record of that name, or nothing if there is none. Throws if the file is missing or damaged, or
    // if a record has more than `nDataNum` fields.
    template <class T>
    static std::optional<T> GetXmlData(const std::string& strFileName, std::string_view strFindName, int nDataNum) {
        for (auto& record : GetXmlDataAll<T>(strFileName, nDataNum))
            if (record.m_arrContents[0] == strFindName) return record;
        return {};
    }
    template <class T>
    static List<T> GetXmlDataAll(const std::string& strFileName, int nDataNum) {
        List<T> records;
        Read(strFileName, [&]() -> XmlData& { return records.emplace_back(nDataNum); });
        return records;
    }
    // Writes a file with one record. Give `strFileName` without ".xml", which is added.
    static void CreateXml(const std::string& strFileName, const std::string& strNodeName, const XmlData& pInfo,
                          const List<std::string>& tInfo_contents);

    static std::string& m_strFilePath();  // the folder of these files

private:
    static void Read(const std::string& strFileName, const std::function<XmlData&()>& next);
};
