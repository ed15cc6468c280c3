"""The same day for a Japanese owner, whose robot has answers_search=True too."""
# only with --full

import day_journey


class JapaneseDay(day_journey.Day):
    language = "Japan"
    sentence, news, subject = "こんにちは、元気ですか", "ボールが見つかりました", "歌の時間"


day_journey.main()
