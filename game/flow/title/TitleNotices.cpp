#include "engine/core/Loop.h"
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/assets/MemoryManager.h"
#include "game/core/records/BuildData.h"
#include "game/flow/title/AssetManager.h"
#include "game/flow/title/DataDownloadAlert.h"
#include "game/flow/title/TitleInspection.h"
#include "game/flow/title/UpdateVersionScreen.h"
#include "game/ui/DynamicErrorScreen.h"

FIELDS(TitleInspection, SingletonParent, ParentObject, ContentText, TitleText, ButtonText)
FIELDS(DataDownloadAlert, SingletonParent, content, titleText, checkText, closeText)
FIELDS(UpdateVersionScreen, ActiveScreen, Update)
CALLS(TitleInspection, OnCloseButtonClick)
CALLS(DataDownloadAlert, OnOkButtonClick, OnCloseButtonClick)
CALLS(UpdateVersionScreen, OnExitButtonClick, OnUpdateButtonClick)

// These texts come with the game, for the time before the first language file is loaded.
struct NoticeTexts {
    BuildData::LocateType locate;
    const char *title, *ok, *close, *download, *offline, *exit, *checking, *stalled;
};
static constexpr const char* downloadTextForVietnam =
    "Additional downloads are required for gameplay. \nWe recommend using WIFI.({0}MB)\n\n<color=#FF8A80>If you do not "
    "connect to the WIFI, \nyou may be charged a data usage fee.</color>";
static constexpr NoticeTexts texts[] = {
    {BuildData::LocateType::Korea, "알림", "확인", "닫기",
     "게임 플레이를 위해 추가 다운로드가 필요합니다.\nWIFI 사용을 권장합니다.({0}MB)\n\n<color=#FF8A80>WIFI에 연결되지 "
     "않으면,\n데이터 사용료가 부과될 수 있습니다.</color>",
     "인터넷 연결을 확인해 주세요", "종료", "리소스 확인 중", "다운로드가 멈췄습니다. {0}초 후 다시 시도합니다."},
    {BuildData::LocateType::Thailand, "แจ้งเตือน", "ยืนยัน", "ปิด",
     "เพื่อจะเล่นเกม โปรดทำการดาวน์โหลดเพิ่มเติม\nแนะนำให้ใช้ WIFI ({0}MB)\n\n<color=#FF8A80>หากไม่เชื่อมต่อ "
     "WIFI\nสามารถมีค่าใช้จ่ายอินเตอร์เน็ตเพิ่มเติมได้ </color>",
     "เช็กอินเทอร์เน็ตหน่อยนะ", "ออก", "กำลังตรวจสอบข้อมูล", "ดาวน์โหลดสะดุดอยู่ จะลองใหม่ในอีก {0} วินาที"},
    {BuildData::LocateType::Taiwan, "通知", "確認", "關閉",
     "為開始遊戲需額外進行下載。\n建議使用WIFI。({0}MB)\n\n<color=#FF8A80>若未連接WIFI，\n可能會產生數據使用費。</"
     "color>",
     "請檢查網路連線", "離開", "正在檢查檔案", "下載卡住了，{0}秒後重試。"},
    {BuildData::LocateType::Vietnam, "Confirm", "OK", "Close", downloadTextForVietnam, "Hãy kiểm tra mạng internet",
     "Thoát", "Đang kiểm tra dữ liệu", "Tải xuống bị gián đoạn. Thử lại sau {0} giây."},
    {BuildData::LocateType::Vietnam2, "Confirm", "OK", "Close", downloadTextForVietnam, "Hãy kiểm tra mạng internet",
     "Thoát", "Đang kiểm tra dữ liệu", "Tải xuống bị gián đoạn. Thử lại sau {0} giây."},
    {{},
     "Notice",
     "OK",
     "Quit",
     "The game needs to download {0} MB of files.\nWe recommend using Wi-Fi.\n\n<color=#FF8A80>Without Wi-Fi, your "
     "provider\nmay charge you for the data.</color>",
     "Please check the internet",
     "Quit",
     "Checking Assets",
     "The download has stalled. Trying again in {0} s."}};
static const NoticeTexts& Own() {
    for (auto& text : texts)
        if (text.locate == BuildData::Instance().locate) return text;
    return *std::rbegin(texts);
}

std::string BuiltInLanguageFile() {
    const NoticeTexts& own = Own();
    std::string all;
    for (auto [key, text] : {std::pair("Please check the internet", own.offline),
                             {"Exit", own.exit},
                             {"Checking Assets", own.checking},
                             {AssetManager::stalledDownloadText, own.stalled}})
        all += std::string(key) + " = " + text + "\n";
    return all;
}

Ref<TitleInspection> TitleInspection::Get() {
    for (auto& notice : Node::FindComponents<TitleInspection>(true)) return notice;
    return {};
}
void TitleInspection::OnCreated() {
    TitleText->text = Own().title;
    ButtonText->text = Own().ok;
    ParentObject->SetActive(false);
}
void TitleInspection::Open(std::string text) {
    for (std::size_t at = 0; (at = text.find("\\n", at)) != text.npos;) text.replace(at, 2, "\n");
    ContentText->text = text;
    ParentObject->SetActive(true);
}
void TitleInspection::OnCloseButtonClick() {
    if (closeAction) closeAction();
    MemoryManager::Out();
}

Ref<DataDownloadAlert> DataDownloadAlert::Get() {
    for (auto& alert : Node::FindComponents<DataDownloadAlert>(true)) return alert;
    Fail("the first scene has no question about downloads");
}
void DataDownloadAlert::Show(std::int64_t bytes, std::function<void()> action) {
    const NoticeTexts& own = Own();
    titleText->text = own.title;
    checkText->text = own.ok;
    closeText->text = own.close;
    content->text = Format(own.download, ToText(Round(double(bytes) / 1048576, 2)));
    onOkButtonClick = std::move(action);
    node->SetActive(true);
}
void DataDownloadAlert::OnOkButtonClick() {
    node->SetActive(false);
    auto action = std::move(onOkButtonClick);
    onOkButtonClick = nullptr;
    if (action) action();
}
void DataDownloadAlert::OnCloseButtonClick() { Loop::Quit(); }

void UpdateVersionScreen::OnCreated() { Update->SetActive(!ClientVersion::OPEN_URL().empty()); }
void UpdateVersionScreen::OnExitButtonClick() { Loop::Quit(); }
void UpdateVersionScreen::OnUpdateButtonClick() {
    DynamicErrorScreen::OpenWebPage(ClientVersion::OPEN_URL(), Loop::Quit);
}
