import { ANSWER_STATS, makeQuizQuestion, type QuizQuestion } from './quizQuestion'

const SUBJECTS = {
  Geography: 'جغرافیا',
  Science: 'علم',
  General: 'عمومی',
  Literature: 'ادبیات',
  Sport: 'ورزش',
  History: 'تاریخ',
  Art: 'هنر',
} as const

/** The question and its choices in both languages, the index of the right one, and how many percent of people know it. */
type Row = readonly [
  subject: keyof typeof SUBJECTS,
  fa: string,
  en: string,
  faChoices: string,
  enChoices: string,
  answer: number,
  known?: number,
]

/** The ids are numbered from 1 in this order. Answer statistics are stored by these ids, so new questions have to be added at the end. */
// biome-ignore format: a question reads best on its own lines
const ROWS: readonly Row[] = [
  ['Geography', 'کدام شهر ایران را «شهر بادگیرها» می‌نامند؟', 'Which Iranian city is known as the city of windcatchers?', 'یزد | کاشان | کرمان | شیراز', 'Yazd | Kashan | Kerman | Shiraz', 0],
  ['Science', 'کدام سیاره از همه به خورشید نزدیک‌تر است؟', 'Which planet is closest to the Sun?', 'زهره | عطارد | مریخ | زمین', 'Venus | Mercury | Mars | Earth', 1],
  ['Literature', 'شاهنامه را چه کسی سرود؟', 'Who wrote the Shahnameh?', 'حافظ | سعدی | فردوسی | مولوی', 'Hafez | Saadi | Ferdowsi | Rumi', 2],
  ['Sport', 'دوی ماراتن تقریباً چند کیلومتر است؟', 'About how many kilometres long is a marathon?', '۲۱ | ۳۵ | ۵۰ | ۴۲', '21 | 35 | 50 | 42', 3],
  ['Geography', 'بلندترین کوه ایران کدام است؟', 'What is the highest mountain in Iran?', 'سبلان | دماوند | دنا | الوند', 'Sabalan | Damavand | Dena | Alvand', 1],
  ['Science', 'نشانهٔ شیمیایی طلا چیست؟', 'What is the chemical symbol for gold?', 'Ag | Fe | Au | Go', 'Ag | Fe | Au | Go', 2],
  ['General', 'پیانوی معمولی چند کلید دارد؟', 'How many keys does a standard piano have?', '۷۶ | ۸۰ | ۸۸ | ۹۶', '76 | 80 | 88 | 96', 2],
  ['History', 'بنیان‌گذار شاهنشاهی هخامنشی که بود؟', 'Who founded the Achaemenid Empire?', 'کوروش بزرگ | داریوش بزرگ | خشایارشا | کمبوجیه', 'Cyrus the Great | Darius the Great | Xerxes | Cambyses', 0],
  ['Science', 'بدن یک آدم بزرگ‌سال چند استخوان دارد؟', 'How many bones does an adult human have?', '۱۰۶ | ۳۰۶ | ۱۸۰ | ۲۰۶', '106 | 306 | 180 | 206', 3],
  ['Art', 'تابلوی «مونالیزا» کار کیست؟', 'Who painted the Mona Lisa?', 'لئوناردو داوینچی | میکل‌آنژ | رافائل | رامبراند', 'Leonardo da Vinci | Michelangelo | Raphael | Rembrandt', 0],
  ['Geography', 'پایتخت استرالیا کدام شهر است؟', 'What is the capital of Australia?', 'سیدنی | ملبورن | کانبرا | پرت', 'Sydney | Melbourne | Canberra | Perth', 2],
  ['General', 'مجسمهٔ آزادی را کدام کشور به آمریکا هدیه داد؟', 'Which country gave the Statue of Liberty to the United States?', 'اسپانیا | بریتانیا | فرانسه | ایتالیا', 'Spain | Britain | France | Italy', 2],
  ['Sport', 'در زمین والیبال هر تیم چند بازیکن دارد؟', 'How many players does a volleyball team have on court?', '۵ | ۶ | ۷ | ۸', '5 | 6 | 7 | 8', 1],
  ['Science', 'گیاهان برای فتوسنتز کدام گاز را از هوا می‌گیرند؟', 'Which gas do plants take from the air for photosynthesis?', 'اکسیژن | کربن دی‌اکسید | نیتروژن | هیدروژن', 'Oxygen | Carbon dioxide | Nitrogen | Hydrogen', 1],
  ['Literature', '«گلستان» نوشتهٔ کیست؟', 'Who wrote the Gulistan?', 'سعدی | حافظ | عطار | خیام', 'Saadi | Hafez | Attar | Khayyam', 0],
  ['Geography', 'بزرگ‌ترین اقیانوس جهان کدام است؟', 'What is the largest ocean in the world?', 'اطلس | هند | منجمد شمالی | آرام', 'Atlantic | Indian | Arctic | Pacific', 3],
  ['General', 'سال کبیسه چند روز دارد؟', 'How many days are there in a leap year?', '۳۶۴ | ۳۶۵ | ۳۶۶ | ۳۶۷', '364 | 365 | 366 | 367', 2],
  ['History', 'جنگ جهانی دوم در چه سالی تمام شد؟', 'In which year did the Second World War end?', '۱۹۳۹ | ۱۹۴۵ | ۱۹۱۸ | ۱۹۵۰', '1939 | 1945 | 1918 | 1950', 1],

  ['Geography', 'پایتخت کانادا کدام شهر است؟', 'What is the capital of Canada?', 'تورنتو | ونکوور | مونترال | اتاوا', 'Toronto | Vancouver | Montreal | Ottawa', 3, 48],
  ['Science', 'سخت‌ترین مادهٔ طبیعی کدام است؟', 'What is the hardest natural material?', 'الماس | آهن | کوارتز | گرانیت', 'Diamond | Iron | Quartz | Granite', 0, 82],
  ['Literature', 'نام اسب رستم در شاهنامه چیست؟', 'What is the name of Rostam’s horse in the Shahnameh?', 'شبدیز | رخش | دلدل | شبرنگ', 'Shabdiz | Rakhsh | Duldul | Shabrang', 1, 76],
  ['Sport', 'نماد المپیک چند حلقه دارد؟', 'How many rings does the Olympic symbol have?', '۴ | ۶ | ۵ | ۷', '4 | 6 | 5 | 7', 2, 84],
  ['History', 'نخستین کسی که روی ماه راه رفت که بود؟', 'Who was the first person to walk on the Moon?', 'یوری گاگارین | باز آلدرین | مایکل کالینز | نیل آرمسترانگ', 'Yuri Gagarin | Buzz Aldrin | Michael Collins | Neil Armstrong', 3, 74],
  ['Art', '«شب پرستاره» را چه کسی کشید؟', 'Who painted The Starry Night?', 'کلود مونه | ونسان ون‌گوگ | پل سزان | پابلو پیکاسو', 'Claude Monet | Vincent van Gogh | Paul Cézanne | Pablo Picasso', 1, 71],
  ['General', 'زعفران از کدام بخش گل به دست می‌آید؟', 'Which part of the flower does saffron come from?', 'کلاله | گلبرگ | ساقه | دانه', 'Stigma | Petal | Stem | Seed', 0, 58],
  ['Geography', 'تنگهٔ هرمز خلیج فارس را به کجا پیوند می‌دهد؟', 'The Strait of Hormuz links the Persian Gulf with which waters?', 'دریای سرخ | دریای خزر | دریای عمان | دریای سیاه', 'Red Sea | Caspian Sea | Gulf of Oman | Black Sea', 2, 72],
  ['Science', 'کدام سیاره را «سیارهٔ سرخ» می‌نامند؟', 'Which planet is called the red planet?', 'مشتری | زهره | زحل | مریخ', 'Jupiter | Venus | Saturn | Mars', 3, 86],
  ['Literature', '«هملت» نوشتهٔ کیست؟', 'Who wrote Hamlet?', 'ویلیام شکسپیر | چارلز دیکنز | اسکار وایلد | جان میلتون', 'William Shakespeare | Charles Dickens | Oscar Wilde | John Milton', 0, 80],
  ['Sport', 'جام جهانی فوتبال هر چند سال یک بار برگزار می‌شود؟', 'How often is the football World Cup held?', 'هر ۲ سال | هر ۴ سال | هر ۳ سال | هر ۵ سال', 'Every 2 years | Every 4 years | Every 3 years | Every 5 years', 1, 90],
  ['History', 'شاه عباس پایتخت را به کدام شهر برد؟', 'To which city did Shah Abbas move his capital?', 'تبریز | قزوین | اصفهان | شیراز', 'Tabriz | Qazvin | Isfahan | Shiraz', 2, 68],
  ['Art', 'کارگردان «جدایی نادر از سیمین» کیست؟', 'Who directed the film A Separation?', 'اصغر فرهادی | عباس کیارستمی | مجید مجیدی | داریوش مهرجویی', 'Asghar Farhadi | Abbas Kiarostami | Majid Majidi | Dariush Mehrjui', 0, 79],
  ['General', 'الفبای فارسی چند حرف دارد؟', 'How many letters does the Persian alphabet have?', '۲۸ | ۳۰ | ۳۶ | ۳۲', '28 | 30 | 36 | 32', 3, 70],
  ['Geography', 'میدان نقش جهان در کدام شهر است؟', 'In which city is Naqsh‑e Jahan Square?', 'شیراز | اصفهان | قزوین | همدان', 'Shiraz | Isfahan | Qazvin | Hamadan', 1, 88],
  ['Science', 'بزرگ‌ترین سیارهٔ منظومهٔ شمسی کدام است؟', 'What is the largest planet in the solar system?', 'زحل | نپتون | مشتری | اورانوس', 'Saturn | Neptune | Jupiter | Uranus', 2, 73],
  ['Literature', '«شازده کوچولو» را چه کسی نوشت؟', 'Who wrote The Little Prince?', 'آنتوان دو سنت‌اگزوپری | ژول ورن | ویکتور هوگو | آلبر کامو', 'Antoine de Saint-Exupéry | Jules Verne | Victor Hugo | Albert Camus', 0, 69],
  ['Sport', 'غلامرضا تختی قهرمان کدام ورزش بود؟', 'In which sport was Gholamreza Takhti a champion?', 'وزنه‌برداری | بوکس | فوتبال | کشتی', 'Weightlifting | Boxing | Football | Wrestling', 3, 87],
  ['History', 'دیوار برلین در چه سالی فرو ریخت؟', 'In which year did the Berlin Wall fall?', '۱۹۷۹ | ۱۹۸۹ | ۱۹۹۹ | ۱۹۶۱', '1979 | 1989 | 1999 | 1961', 1, 55],
  ['Art', 'نستعلیق نام چیست؟', 'What is Nastaliq?', 'یک ساز | یک دستگاه موسیقی | یک خط خوشنویسی | یک نقش قالی', 'An instrument | A musical mode | A style of calligraphy | A carpet pattern', 2, 83],
  ['General', 'صفحهٔ شطرنج چند خانه دارد؟', 'How many squares does a chessboard have?', '۶۴ | ۴۸ | ۸۱ | ۱۰۰', '64 | 48 | 81 | 100', 0, 75],
  ['Geography', 'بزرگ‌ترین جزیرهٔ جهان کدام است؟', 'What is the largest island in the world?', 'ماداگاسکار | بورنئو | ایسلند | گرینلند', 'Madagascar | Borneo | Iceland | Greenland', 3, 52],
  ['Science', 'پوست بدن در نور آفتاب کدام ویتامین را می‌سازد؟', 'Which vitamin does the skin make in sunlight?', 'ویتامین آ | ویتامین د | ویتامین ث | ویتامین کا', 'Vitamin A | Vitamin D | Vitamin C | Vitamin K', 1, 80],
  ['Literature', '«منطق‌الطیر» سرودهٔ کیست؟', 'Who wrote The Conference of the Birds?', 'سنایی | جامی | عطار نیشابوری | نظامی گنجوی', 'Sanai | Jami | Attar | Nezami', 2, 57],
  ['Sport', '«پروانه» سبکی در کدام ورزش است؟', 'The butterfly is a style in which sport?', 'شنا | ژیمناستیک | اسکی | قایقرانی', 'Swimming | Gymnastics | Skiing | Rowing', 0, 85],
  ['History', 'دارالفنون را چه کسی بنیان گذاشت؟', 'Who founded the Dar ul-Funun school in Tehran?', 'قائم‌مقام فراهانی | عباس میرزا | مظفرالدین شاه | امیرکبیر', 'Qaem-Maqam Farahani | Abbas Mirza | Mozaffar ad-Din Shah | Amir Kabir', 3, 77],
  ['Art', 'از آمیختن رنگ آبی و زرد چه رنگی به دست می‌آید؟', 'Which colour do blue and yellow paint make?', 'بنفش | سبز | نارنجی | قهوه‌ای', 'Purple | Green | Orange | Brown', 1, 88],
  ['General', 'سریع‌ترین جانور روی خشکی کدام است؟', 'What is the fastest animal on land?', 'اسب | شیر | یوزپلنگ | آهو', 'Horse | Lion | Cheetah | Gazelle', 2, 84],
  ['Geography', 'ماچوپیچو در کدام کشور است؟', 'In which country is Machu Picchu?', 'پرو | مکزیک | شیلی | کلمبیا', 'Peru | Mexico | Chile | Colombia', 0, 58],
  ['Science', 'بیشتر هوای دور ما از کدام گاز است؟', 'Which gas makes up most of the air around us?', 'اکسیژن | کربن دی‌اکسید | آرگون | نیتروژن', 'Oxygen | Carbon dioxide | Argon | Nitrogen', 3, 54],
  ['Literature', '«بینوایان» نوشتهٔ کیست؟', 'Who wrote Les Misérables?', 'الکساندر دوما | ویکتور هوگو | امیل زولا | بالزاک', 'Alexandre Dumas | Victor Hugo | Émile Zola | Balzac', 1, 74],
  ['Sport', 'نخستین جام جهانی فوتبال را کدام کشور برد؟', 'Which country won the first football World Cup?', 'برزیل | ایتالیا | اروگوئه | آرژانتین', 'Brazil | Italy | Uruguay | Argentina', 2, 46],
  ['History', 'کشتی تایتانیک در چه سالی غرق شد؟', 'In which year did the Titanic sink?', '۱۹۱۲ | ۱۹۰۲ | ۱۹۲۲ | ۱۹۳۲', '1912 | 1902 | 1922 | 1932', 0, 60],
  ['Art', 'ویولن چند سیم دارد؟', 'How many strings does a violin have?', '۶ | ۵ | ۸ | ۴', '6 | 5 | 8 | 4', 3, 62],
  ['General', 'اختاپوس چند قلب دارد؟', 'How many hearts does an octopus have?', '۱ | ۳ | ۲ | ۸', '1 | 3 | 2 | 8', 1, 51],
  ['Geography', 'پایتخت ترکیه کدام شهر است؟', 'What is the capital of Türkiye?', 'استانبول | ازمیر | آنکارا | آنتالیا', 'Istanbul | Izmir | Ankara | Antalya', 2, 72],
  ['Science', 'قانون جهانی گرانش را چه کسی بیان کرد؟', 'Who described the law of universal gravitation?', 'آیزاک نیوتن | گالیله | آلبرت اینشتین | نیکولا تسلا', 'Isaac Newton | Galileo Galilei | Albert Einstein | Nikola Tesla', 0, 78],
  ['Literature', 'رمان «بوف کور» نوشتهٔ کیست؟', 'Who wrote the novel The Blind Owl?', 'بزرگ علوی | جلال آل‌احمد | محمود دولت‌آبادی | صادق هدایت', 'Bozorg Alavi | Jalal Al-e Ahmad | Mahmoud Dowlatabadi | Sadegh Hedayat', 3, 79],
  ['Sport', 'در تنیس پس از امتیاز ۳۰ کدام امتیاز می‌آید؟', 'In tennis, which score comes after 30?', '۳۵ | ۴۰ | ۴۵ | ۶۰', '35 | 40 | 45 | 60', 1, 61],
  ['History', 'گوتنبرگ با کدام اختراع شناخته می‌شود؟', 'For which invention is Gutenberg known?', 'تلسکوپ | ماشین بخار | دستگاه چاپ | قطب‌نما', 'The telescope | The steam engine | The printing press | The compass', 2, 70],
  ['Art', '«گرنیکا» کار کدام نقاش است؟', 'Who painted Guernica?', 'پابلو پیکاسو | سالوادور دالی | خوان میرو | فرانسیسکو گویا', 'Pablo Picasso | Salvador Dalí | Joan Miró | Francisco Goya', 0, 59],
  ['General', 'شب یلدا شب پیش از آغاز کدام فصل است؟', 'Yalda night comes just before the start of which season?', 'بهار | تابستان | پاییز | زمستان', 'Spring | Summer | Autumn | Winter', 3, 86],
  ['Geography', 'رود دجله از کدام پایتخت می‌گذرد؟', 'Through which capital does the river Tigris flow?', 'دمشق | بغداد | بیروت | قاهره', 'Damascus | Baghdad | Beirut | Cairo', 1, 67],
  ['Science', 'مجموع زاویه‌های مثلث چند درجه است؟', 'How many degrees do the angles of a triangle add up to?', '۹۰ | ۳۶۰ | ۱۸۰ | ۲۷۰', '90 | 360 | 180 | 270', 2, 83],
  ['Literature', '«لیلی و مجنون» را کدام شاعر به نظم درآورد؟', 'Which poet wrote the best-known Layla and Majnun, in the twelfth century?', 'نظامی گنجوی | فردوسی | رودکی | ناصرخسرو', 'Nezami | Ferdowsi | Rudaki | Naser Khosrow', 0, 73],
  ['Sport', 'یک مسابقهٔ فوتبال، بی‌وقت اضافه، چند دقیقه است؟', 'How many minutes does a football match last, without added time?', '۶۰ | ۸۰ | ۱۰۰ | ۹۰', '60 | 80 | 100 | 90', 3, 90],
  ['History', 'انقلاب فرانسه در چه سالی آغاز شد؟', 'In which year did the French Revolution begin?', '۱۸۱۵ | ۱۷۸۹ | ۱۶۸۸ | ۱۸۴۸', '1815 | 1789 | 1688 | 1848', 1, 56],
  ['Art', 'کمال‌الملک در کدام هنر نام‌آور است؟', 'For which art is Kamal-ol-Molk famous?', 'موسیقی | معماری | نقاشی | خوشنویسی', 'Music | Architecture | Painting | Calligraphy', 2, 78],
  ['General', 'عنکبوت چند پا دارد؟', 'How many legs does a spider have?', '۸ | ۶ | ۱۰ | ۱۲', '8 | 6 | 10 | 12', 0, 74],
  ['Geography', 'بزرگ‌ترین جزیرهٔ ایران کدام است؟', 'What is Iran’s largest island?', 'کیش | هرمز | خارک | قشم', 'Kish | Hormuz | Kharg | Qeshm', 3, 76],
  ['Science', 'فشار هوا را با چه می‌سنجند؟', 'Which instrument measures air pressure?', 'دماسنج | بارومتر | آمپرسنج | لرزه‌نگار', 'Thermometer | Barometer | Ammeter | Seismograph', 1, 64],
  ['Literature', 'رمان «۱۹۸۴» نوشتهٔ کیست؟', 'Who wrote the novel 1984?', 'آلدوس هاکسلی | ری بردبری | جورج اورول | ارنست همینگوی', 'Aldous Huxley | Ray Bradbury | George Orwell | Ernest Hemingway', 2, 70],
  ['Sport', 'تور دو فرانس مسابقهٔ چیست؟', 'What kind of race is the Tour de France?', 'دوچرخه‌سواری | اتومبیل‌رانی | دو | قایقرانی', 'Cycling | Motor racing | Running | Sailing', 0, 66],
  ['History', 'چه کسی تخت جمشید را پی افکند؟', 'Who began to build Persepolis?', 'کوروش بزرگ | اردشیر بابکان | خسرو انوشیروان | داریوش بزرگ', 'Cyrus the Great | Ardashir I | Khosrow I | Darius the Great', 3, 59],
  ['Art', 'موزهٔ لوور در کدام شهر است؟', 'In which city is the Louvre?', 'لندن | پاریس | رم | وین', 'London | Paris | Rome | Vienna', 1, 83],
  ['General', 'خوراک اصلی پاندای غول‌پیکر چیست؟', 'What do giant pandas mostly eat?', 'ماهی | میوه | بامبو | مورچه', 'Fish | Fruit | Bamboo | Ants', 2, 87],
  ['Geography', 'ژرف‌ترین دریاچهٔ جهان کدام است؟', 'What is the deepest lake in the world?', 'بایکال | ویکتوریا | سوپریور | تیتیکاکا', 'Baikal | Victoria | Superior | Titicaca', 0, 49],
  ['Science', 'یکای مقاومت الکتریکی چیست؟', 'What is the unit of electrical resistance?', 'ولت | وات | آمپر | اهم', 'Volt | Watt | Ampere | Ohm', 3, 63],
  ['Literature', 'کدام شاعر را پدر شعر نو فارسی می‌دانند؟', 'Who is called the father of modern Persian poetry?', 'احمد شاملو | نیما یوشیج | سهراب سپهری | مهدی اخوان ثالث', 'Ahmad Shamlou | Nima Yushij | Sohrab Sepehri | Mehdi Akhavan Sales', 1, 80],
  ['Sport', 'بازی‌های المپیک نوین نخستین بار در کدام شهر برگزار شد؟', 'Which city hosted the first modern Olympic Games?', 'پاریس | لندن | آتن | رم', 'Paris | London | Athens | Rome', 2, 64],
  ['History', 'چنگیزخان فرمانروای کدام قوم بود؟', 'Which people did Genghis Khan lead?', 'مغول‌ها | هون‌ها | وایکینگ‌ها | رومی‌ها', 'The Mongols | The Huns | The Vikings | The Romans', 0, 88],
  ['Art', 'سه‌تار امروزی چند سیم دارد؟', 'How many strings does today’s setar have?', '۳ | ۶ | ۵ | ۴', '3 | 6 | 5 | 4', 3, 50],
  ['General', 'کدام‌یک از هفت‌سین نیست؟', 'Which of these isn’t one of the seven S’s of the Nowruz table?', 'سیر | شکر | سماق | سنجد', 'Garlic (sir) | Sugar (shekar) | Sumac (somaq) | Oleaster (senjed)', 1, 85],
  ['Geography', 'کوه فوجی در کدام کشور است؟', 'In which country is Mount Fuji?', 'چین | کرهٔ جنوبی | ژاپن | اندونزی', 'China | South Korea | Japan | Indonesia', 2, 82],
  ['Science', 'بزرگ‌ترین جانوری که تاکنون زیسته کدام است؟', 'What is the largest animal that has ever lived?', 'نهنگ آبی | فیل آفریقایی | ماموت | کوسه‌نهنگ', 'Blue whale | African elephant | Mammoth | Whale shark', 0, 71],
  ['Literature', '«جنایت و مکافات» نوشتهٔ کیست؟', 'Who wrote Crime and Punishment?', 'لئو تولستوی | آنتون چخوف | ماکسیم گورکی | فئودور داستایفسکی', 'Leo Tolstoy | Anton Chekhov | Maxim Gorky | Fyodor Dostoevsky', 3, 75],
  ['Sport', 'جودو از کدام کشور آمده است؟', 'Which country does judo come from?', 'چین | ژاپن | کره | تایلند', 'China | Japan | Korea | Thailand', 1, 68],
  ['History', 'فرمان مشروطه را کدام شاه امضا کرد؟', 'Which shah signed the decree for Iran’s first constitution?', 'ناصرالدین شاه | احمد شاه | مظفرالدین شاه | محمدعلی شاه', 'Naser al-Din Shah | Ahmad Shah | Mozaffar ad-Din Shah | Mohammad Ali Shah', 2, 69],
  ['Art', 'موسیقی «دریاچهٔ قو» ساختهٔ کیست؟', 'Who composed Swan Lake?', 'چایکوفسکی | موتسارت | باخ | شوپن', 'Tchaikovsky | Mozart | Bach | Chopin', 0, 61],
  ['General', 'یک شبانه‌روز چند دقیقه است؟', 'How many minutes are there in a day?', '۱۲۴۰ | ۳۶۰۰ | ۲۴۰۰ | ۱۴۴۰', '1,240 | 3,600 | 2,400 | 1,440', 3, 65],
  ['Geography', 'پایتخت برزیل کدام شهر است؟', 'What is the capital of Brazil?', 'ریو دو ژانیرو | برازیلیا | سائوپائولو | سالوادور', 'Rio de Janeiro | Brasília | São Paulo | Salvador', 1, 50],
  ['Science', 'پنی‌سیلین را چه کسی کشف کرد؟', 'Who discovered penicillin?', 'لویی پاستور | رابرت کخ | الکساندر فلمینگ | ادوارد جنر', 'Louis Pasteur | Robert Koch | Alexander Fleming | Edward Jenner', 2, 58],
  ['Literature', 'آرامگاه حافظ در کدام شهر است؟', 'In which city is the tomb of Hafez?', 'شیراز | نیشابور | توس | همدان', 'Shiraz | Nishapur | Tus | Hamadan', 0, 89],
  ['Sport', 'حسین رضازاده در کدام رشته رکورد جهان را شکست؟', 'In which sport did Hossein Rezazadeh break world records?', 'کشتی | پرتاب دیسک | شنا | وزنه‌برداری', 'Wrestling | Discus | Swimming | Weightlifting', 3, 86],
  ['History', 'کریستف کلمب در چه سالی به قارهٔ آمریکا رسید؟', 'In which year did Columbus reach the Americas?', '۱۳۹۲ | ۱۴۹۲ | ۱۵۹۲ | ۱۶۹۲', '1392 | 1492 | 1592 | 1692', 1, 65],
  ['Art', '«طعم گیلاس» ساختهٔ کیست؟', 'Who made the film Taste of Cherry?', 'بهرام بیضایی | جعفر پناهی | عباس کیارستمی | ناصر تقوایی', 'Bahram Beyzai | Jafar Panahi | Abbas Kiarostami | Naser Taghvai', 2, 72],
  ['General', 'واحد پول ژاپن چیست؟', 'What is the currency of Japan?', 'ین | یوان | وون | روپیه', 'Yen | Yuan | Won | Rupee', 0, 75],
  ['Geography', 'کدام دریا در شمال ایران است؟', 'Which sea lies to the north of Iran?', 'دریای سیاه | دریای سرخ | دریای مدیترانه | دریای خزر', 'Black Sea | Red Sea | Mediterranean Sea | Caspian Sea', 3, 90],
  ['Science', 'یاختهٔ بدن انسان معمولاً چند کروموزوم دارد؟', 'How many chromosomes does a human cell usually have?', '۲۳ | ۴۶ | ۴۸ | ۶۴', '23 | 46 | 48 | 64', 1, 62],
  ['Literature', 'قصه‌گوی «هزار و یک شب» کیست؟', 'Who tells the stories of the One Thousand and One Nights?', 'شیرین | رودابه | شهرزاد | تهمینه', 'Shirin | Rudabeh | Scheherazade | Tahmineh', 2, 85],
  ['Sport', 'در زمین بسکتبال هر تیم چند بازیکن دارد؟', 'How many players does a basketball team have on court?', '۵ | ۶ | ۷ | ۴', '5 | 6 | 7 | 4', 0, 73],
  ['History', 'چه کسی شاهنشاهی هخامنشی را برانداخت؟', 'Who brought down the Achaemenid Empire?', 'ژولیوس سزار | هانیبال | آتیلا | اسکندر مقدونی', 'Julius Caesar | Hannibal | Attila | Alexander the Great', 3, 82],
  ['Art', 'دف از کدام دستهٔ سازهاست؟', 'What kind of instrument is the daf?', 'زهی | کوبه‌ای | بادی | کلیددار', 'String | Percussion | Wind | Keyboard', 1, 81],
  ['General', 'کدام ماه ششمین ماه سال خورشیدی است؟', 'Which is the sixth month of the Iranian calendar?', 'مرداد | مهر | شهریور | آبان', 'Mordad | Mehr | Shahrivar | Aban', 2, 84],
  ['Geography', 'کوچک‌ترین کشور جهان کدام است؟', 'What is the smallest country in the world?', 'واتیکان | موناکو | مالدیو | سان‌مارینو', 'Vatican City | Monaco | Maldives | San Marino', 0, 70],
  ['Science', 'نور در هر ثانیه تقریباً چند کیلومتر می‌رود؟', 'About how many kilometres does light travel in a second?', '۳ هزار | ۳۰ هزار | ۳ میلیون | ۳۰۰ هزار', '3,000 | 30,000 | 3 million | 300,000', 3, 66],
  ['Literature', '«دن کیشوت» نوشتهٔ کیست؟', 'Who wrote Don Quixote?', 'دانته | سروانتس | گوته | مولیر', 'Dante | Cervantes | Goethe | Molière', 1, 55],
  ['Sport', 'توپ پردار در کدام ورزش به کار می‌رود؟', 'In which sport is a shuttlecock used?', 'اسکواش | تنیس روی میز | بدمینتون | هاکی', 'Squash | Table tennis | Badminton | Hockey', 2, 82],
  ['History', 'نادرشاه بنیان‌گذار کدام دودمان بود؟', 'Which dynasty did Nader Shah found?', 'افشاریه | زندیه | صفویه | قاجاریه', 'Afsharid | Zand | Safavid | Qajar', 0, 78],
  ['Art', '«جیغ» کار کدام نقاش است؟', 'Who painted The Scream?', 'گوستاو کلیمت | واسیلی کاندینسکی | هانری ماتیس | ادوارد مونک', 'Gustav Klimt | Wassily Kandinsky | Henri Matisse | Edvard Munch', 3, 56],
  ['General', 'گواکاموله را با چه درست می‌کنند؟', 'What is guacamole made from?', 'خیار | آووکادو | نخودفرنگی | کیوی', 'Cucumber | Avocado | Peas | Kiwi', 1, 71],
  ['Geography', 'کدام رود از لندن می‌گذرد؟', 'Which river flows through London?', 'سن | دانوب | تیمز | راین', 'Seine | Danube | Thames | Rhine', 2, 69],
  ['Science', 'منظومهٔ شمسی چند سیاره دارد؟', 'How many planets does the solar system have?', '۸ | ۷ | ۹ | ۱۰', '8 | 7 | 9 | 10', 0, 60],
  ['Literature', 'رمان «سووشون» نوشتهٔ کیست؟', 'Who wrote the novel Suvashun?', 'زویا پیرزاد | گلی ترقی | فروغ فرخزاد | سیمین دانشور', 'Zoya Pirzad | Goli Taraghi | Forough Farrokhzad | Simin Daneshvar', 3, 71],
  ['Sport', 'پرتاب آزاد در بسکتبال چند امتیاز دارد؟', 'How many points is a free throw worth in basketball?', '۲ | ۱ | ۳ | ۴', '2 | 1 | 3 | 4', 1, 68],
  ['History', 'جنگ جهانی اول در چه سالی آغاز شد؟', 'In which year did the First World War begin?', '۱۹۰۵ | ۱۹۱۸ | ۱۹۱۴ | ۱۹۲۱', '1905 | 1918 | 1914 | 1921', 2, 67],
  ['Art', 'سقف نمازخانهٔ سیستین را چه کسی نقاشی کرد؟', 'Who painted the ceiling of the Sistine Chapel?', 'میکل‌آنژ | تیسین | بوتیچلی | کاراواجو', 'Michelangelo | Titian | Botticelli | Caravaggio', 0, 63],
  ['General', 'قهوه نخست از کدام سرزمین به جهان رسید؟', 'Which land does coffee come from?', 'برزیل | کلمبیا | ترکیه | اتیوپی', 'Brazil | Colombia | Türkiye | Ethiopia', 3, 45],
  ['Geography', 'پهناورترین کشور جهان کدام است؟', 'What is the largest country by area?', 'کانادا | روسیه | چین | آمریکا', 'Canada | Russia | China | United States', 1, 81],
  ['Science', 'کدام فلز در دمای اتاق مایع است؟', 'Which metal is liquid at room temperature?', 'سرب | قلع | جیوه | روی', 'Lead | Tin | Mercury | Zinc', 2, 77],
  ['Literature', '«صدای پای آب» سرودهٔ کیست؟', 'Who wrote the poem The Sound of Water’s Footsteps?', 'سهراب سپهری | فریدون مشیری | هوشنگ ابتهاج | قیصر امین‌پور', 'Sohrab Sepehri | Fereydoun Moshiri | Hushang Ebtehaj | Qeysar Aminpour', 0, 74],
  ['Sport', 'در شطرنج کدام مهره فقط مورب حرکت می‌کند؟', 'In chess, which piece moves only diagonally?', 'رخ | اسب | وزیر | فیل', 'Rook | Knight | Queen | Bishop', 3, 72],
  ['History', 'خط هیروگلیف از آن کدام تمدن بود؟', 'Which civilisation wrote in hieroglyphs?', 'یونان باستان | مصر باستان | روم باستان | هند باستان', 'Ancient Greece | Ancient Egypt | Ancient Rome | Ancient India', 1, 85],
  ['Art', '«دختری با گوشوارهٔ مروارید» کار کیست؟', 'Who painted Girl with a Pearl Earring?', 'روبنس | ولاسکس | ورمیر | گوگن', 'Rubens | Velázquez | Vermeer | Gauguin', 2, 51],
  ['General', 'کدام میوهٔ خشک‌شده قورمه‌سبزی را ترش می‌کند؟', 'Which dried fruit gives ghormeh sabzi its sour taste?', 'لیمو | آلو | زردآلو | انجیر', 'Lime | Plum | Apricot | Fig', 0, 88],
]

type Pair = [fa: string, en: string]
const splitChoices = (choices: string) => choices.split(' | ')

function toQuestion([subject, fa, en, faChoices, enChoices, answer]: Row, at: number): QuizQuestion {
  const english = splitChoices(enChoices)
  const choices = splitChoices(faChoices).map((choice, k): Pair => [choice, english[k]!])
  return makeQuizQuestion(`q${at + 1}`, [SUBJECTS[subject], subject], [fa, en], choices as [Pair, Pair, Pair, Pair], answer)
}

/** The questions that come with the app. */
export const QUESTION_BANK: readonly QuizQuestion[] = ROWS.map(toQuestion)

/** People who don't know the answer prefer one of the wrong choices to the others. */
function answerShares({ answer }: QuizQuestion, known: number): number[] {
  const wrong = 100 - known
  const [most, some] = [Math.round(wrong * 0.5), Math.round(wrong * 0.3)]
  const others = [most, some, wrong - most - some]
  return [0, 1, 2, 3].map((choice) => (choice === answer ? known : others[(choice - answer + 3) % 4]!))
}

/** Other users' answers to a question of the bank, in percent by choice. Null if too few have answered it. */
export function audienceOf(id: string): readonly number[] | null {
  const at = QUESTION_BANK.findIndex((question) => question.id === id)
  const known = ROWS[at]?.[6]
  if (known) return answerShares(QUESTION_BANK[at]!, known)
  const stats = ANSWER_STATS[id]
  return stats && stats.count >= 50 ? stats.shares : null
}
