#include <gmock/gmock.h>

#include "host/qh/QHxCodes.h"
#include "host/qh/QHxXmlElement.h"

namespace {

using testing::HasSubstr;

TEST(Xml, KeepsEveryTextAndEveryDouble)
{
  std::wstring const text = L" 0 deg<β≤90 & \"more\"\n\tin 𝄞 lines\r\n";
  double const number = 0.1 + 0.2;
  QHxXmlElement written(L"Root");
  written.push_back({L"First"}).set(L"Text", text);
  written.push_back({L"Second"}).set(L"Number", number);

  QHxXmlElement read;
  ASSERT_TRUE(QHxXmlElement::Parse(written.Text(), read).IsOk());
  ASSERT_EQ(read.end() - read.begin(), 2);
  EXPECT_EQ(read.begin()[0].as_str(L"Text"), text);
  EXPECT_EQ(read.begin()[1].as_double(L"Number"), number);
  EXPECT_EQ(read.as_int(L"Missing"), 0);
  EXPECT_TRUE(read.Damage().IsOk());
}

TEST(Xml, RefusesDamagedTextsWithTheirLine)
{
  std::string deepNest = "<a>\n";
  for (char const* tag : {"<a>", "</a>"}) {
    for (int level = 0; level < 100000; ++level)
      deepNest += tag;
  }
  for (auto const& [text, line] : std::initializer_list<std::pair<std::string, wchar_t const*>>{
           {"", L"line 1:"},
           {"<a>\n<b>\n</a>", L"line 3:"},
           {"<a>\n<b x='1", L"line 2:"},
           {"<a>\n\n<b x='1' x='2'/></a>", L"line 3:"},
           {"<!DOCTYPE a [<!ENTITY e 'x'>]>\n<a/>", L"line 1:"},
           {"<a/>\n<b/>", L"line 2:"},
           {deepNest + "</a>", L"line 2:"},
       }) {
    QHxXmlElement root(L"Old");
    BLxResult const result = QHxXmlElement::Parse(text, root);
    EXPECT_EQ(result, QHxCodes::kDamagedXml) << text.substr(0, 40);
    EXPECT_THAT(result.Text(), HasSubstr(line)) << text.substr(0, 40);
    EXPECT_EQ(root.name(), L"Old");
  }
}

TEST(Xml, RemembersAnAttributeThatIsNotTheNumberAskedFor)
{
  for (char const* value : {"1,5", "1.5", "-1", "4294967296", "nan", ""}) {
    QHxXmlElement root;
    ASSERT_TRUE(QHxXmlElement::Parse(std::string("<a>\n<b Count='") + value + "'/></a>", root).IsOk());
    EXPECT_EQ(root.begin()->as_uint(L"Count"), 0u);
    EXPECT_THAT(root.Damage().Text(), testing::AllOf(HasSubstr(L"line 2"), HasSubstr(L"Count"))) << value;
  }
}

}  // namespace
