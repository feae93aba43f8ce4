"""The figures and lines that the test catalogue keeps to."""

from facts import PLAIN, STRIPES, TOP


def pairs(text):
    """{word: number} of a text like "el 99 eegg 57"."""
    return {word: int(count) for word, count in zip(*[iter(text.split())] * 2)}


TESTS = list(range(1, 442))
# key, lines, levels, form of the arguments
TEST_KEYS = r"""
goal 2256 441 moves \d+|score 0|gold \d+|ghost (?:0|-1)|pumpkin (?:0|auto)|order e\S+ \d+
l1 1480 441 CODE
l4 519 398 CODE
flags 447 416 objfix [01]|reskin [12]|size 9 8|size 8 9
mystery 442 441 [?a-f<|+^-]{1,97}
semt 441 439 \d+(?: \d+){0,50}
star1 441 441 \d+
star2 441 441 \d+
star3 441 441 \d+
colors 441 441 [654]|abcef|bcdef|abce
xf 441 441 \d,\d,\d,\d \S+(?: \d,\d,\d,\d \S+)*
init 440 440 9 9 4
philemon 440 440 [01]
msepr 431 431 [123]
l3 231 154 CODE
l2 208 157 CODE
spec 180 46 [0-8],[0-8] \S{1,51}
icegrow 71 70 1 2 0 81
timebombs 42 42 \d+ \d+
gold 41 41 \d+ \d+ \d+ \d+
snail 28 11 [0-5] \d+ \d+
supp 14 14 pumpkin [0-7]
boss 4 4 0 0
spider 4 4 4 2|3 4|10 2
snailtypes 2 2 0 1 0|0 0 1
totemmax 2 2 1
FILEDATA 1 1 -
available 1 1 72
"""
TEST_VALUES = """
flags objfix 1 = 353   flags objfix 0 = 2     flags reskin 1 = 49    flags reskin 2 = 33    flags size 9 8 = 9
flags size 8 9 = 1     colors 6 = 281         colors 5 = 128         colors 4 = 6           colors abcef = 17
colors bcdef = 7       colors abce = 2        philemon 1 = 263       philemon 0 = 177       msepr 1 = 427
msepr 2 = 2            msepr 3 = 2            goal score 0 = 439     goal gold 0 = 395      goal ghost 0 = 409
goal ghost -1 = 14     goal pumpkin 0 = 47    goal pumpkin auto = 13
"""
TEST_GOALS = {'moves': 441, 'score': 439, 'gold': 436, 'ghost': 423, 'pumpkin': 60, 'order': 457}
TEST_ORDERS = """
    el 99 eegg 57 etede 57 ebee 30 eiccr 26 eb 19 ec 19 eice 19 ed 17 ea 14 elB 12 ee 10 ef 9 e@ 8 e% 8 elE 7
    e& 7 e_ 7 elF 6 elD 5 e! 5 elA 4 elC 4 ea@ 3 e/ 2 e^ 2 eo 1"""
TEST_L1 = """
    ? ! o g !1 golm k g1 ?+ golw b ^ hive egg@4,4 c a d iccr2,2 !2 ?- egg@3,4 !3 egg@4 ?| e # pump golw1 v2 v egg@2,4
    !4 ston egg@,4 v1 f ?@ egg@1 g2 ?_ ?% ?& egg@2 egg@3 $ iccr1,2 egg@1,4 #1 golm1 golw2 a@ ?25 a| egg@ $1 iccr,2 iccr2
    ?35 tote v6 v4 golm2 g3 magn b| a+ a25 c% b% e% f% d% a% v3 v5 b& e& d& a& c& ?40 ?15 golw3 c| b- d| e-
    ?30 c- b_ ?23 c+ g4 hive,,1"""  # the most used first
TEST_CODES = {
    'l2': 'l 95 l1 75 lB 12 lE 7 lF 6 lD 5 lA 4 lC 4',
    'l3': 'ice2,2 72 / 37 ice1,2 34 ice,2 34 bee 29 /1 8 s2 5 icec2 4 web2 3 s1 1 s 1 icec2,2 1 ice,3 1 bee,,1 1',
    'l4': """
        : 381 tede,,,1,1 32 tede,,,2,1 18 tede,,,,1 18 tede,,,2,2 17 tede,,,1,2 11 tede,,,1 8 whil2,2,1 7
        q1 6 whir2,2,1 6
        tede,,,1,3 4 tede,,,5,2 2 q1,1 2 whir2,1,1 2 whil2,1,1 2 q 1 tede,,,3,1 1 tede,,,7,3 1"""}
TEST_MARKS = """
    , 24756 . 3882 X 2938 Y 2503 Z 1801 * 516 w 388 & 300 u 227 T 150 t 115 V 94 z 49 x 40 y 39 U 36 v 31 S 17
    O 10 < 1139"""
TEST_SEMT = {tuple(range(0, 101, 2)): 322, tuple(range(10, 101, 2)): 28, tuple(range(30, 101, 2)): 26,
             tuple(range(20, 101, 2)): 22, tuple(range(50, 101, 5)): 8}
TEST_WHOLE = f"""
level 1
init 9 9 4
semt 0
goal moves 20
goal score 0
goal gold 0
goal ghost 0
msepr 1
mystery ?<-?<|?<+?<+
goal order ee 15
goal order ef 15
star1 10000
star2 16000
star3 22000
colors bcdef
philemon 0
l1 ? 0,2 vvvv>>^<^>^<^>> 5,2 >>vvvv>^^^^ 4,5 6,5 v
l1 d 4,2 v<v 5,4
l1 f 5,3 3,5 5,5
l1 b 6,3 v 4,4 3,6 5,6
l1 c 4,6
l4 : 0,0 v>>>>>>>>^<<<<<<< 0,7 v>>>>>>>>^<<<<<<<
xf 0,0,3,3 XXXXXX... 3,0,6,3 ,,,,,,... 6,0,9,3 ZZZZZZ... {PLAIN}
level 200
init 9 9 4
goal moves 25
goal score 0
goal gold 0
goal ghost 0
goal pumpkin 0
msepr 3
snail 0 1 10
snail 1 1 10
snail 2 1 10
snail 3 1 10
snail 4 1 10
snail 5 1 10
snailtypes 0 1 0
mystery {STRIPES}?<+
semt 100
flags objfix 1
goal order e& 18
star1 18000
star2 30000
star3 40000
colors 6
philemon 1
boss 0 0
l1 ? 0,0 vv>vvvvv>>>>>>^<<<<<^>>>>>^^<<<<<^>>>>>>^^ 2,0 v>>>>^<<<
l1 ?& 0,3 3,4 >> 8,3 0,5 vv 8,5 vv 1,8 >>>>>>
l4 : 1,0 v 7,0 v 0,4 2,4 6,4 8,4 0,8 8,8
xf 0,0,3,3 .,.,,,,,, 3,0,6,3 ...,,,,,, 6,0,9,3 .,.,,,,,, 0,3,3,6 .<t<u<Xu,,u,.<v<Xu, 3,3,6,6 ,,,,,,,,, 6,3,9,6 \
,,.<t<u<Z,,t,,.<t<u<Z 0,6,3,9 .<t<v<Xu,.<t<v<Xu,t<u.<t<u<Y.<t<u<Y \
3,6,6,9 ,,,,,,.<t<u<Y.<t<u<Y.<t<u<Y 6,6,9,9 ,,.<t<u<Z,,.<t<u<Z.<t<u<Y.<t<u<Yt
level 248
init 9 9 4
icegrow 1 2 0 81
goal moves 30
goal score 0
goal gold 0
goal ghost 0
msepr 1
mystery {STRIPES}?<+^
semt {' '.join(map(str, range(0, 101, 2)))}
flags objfix 1
goal order eice 18
star1 10000
star2 25000
star3 40000
colors 5
philemon 1
totemmax 1
l1 g 0,0 vvvvv>>>>> 1,1 vvv>>> 2,2 v> 2,7 >
l1 ? 1,0 >v>v>v>v>v>>^<^>^<<v 3,0 >v>v 5,0 >v>>^< 0,6 >vv 2,6 >>vv> 5,6
l1 o 0,7 2,8 > 5,7
l1 tote 0,8
l3 ice2,2 0,6 vv>>>>>^<<<<^>>>>
l4 : 6,6 vv>>^<^>
xf 0,0,3,3 ,ZZ,,Z,,, 3,0,6,3 ZZZZZZZZZ 6,0,9,3 ZZ.<ZZZ.<ZZZ.<Z 0,3,3,6 ,,,,,,,,, 3,3,6,6 ,ZZ,,Z,,, 6,3,9,6 \
ZZ.<ZZZ.<ZZZ.<Z 0,6,3,9 ,,,,,,,,, 3,6,6,9 ,,,,,,,,, 6,6,9,9 YYYYYYYYY
spec 8,0 ???????????gg
spec 8,1 ?????????gg
spec 8,2 ???????????gg
spec 8,3 ?????????????gg
spec 8,4 ???????????gg
spec 8,5 ?????????gg
level 441
init 9 9 4
goal moves 50
goal order ebee 100
mystery ?<-?<|?<+?<+
star1 0
star2 0
star3 0
available 72
colors 6
philemon 0
l1 ? 0,0 vvvvvvvv>>>>>>>>^<<<<<<<^^>>v 1,0 vvvv 2,0 v>vvv>v>v 3,0 >v>vvv 5,0 >v>vvvvv>^^^^^^< 2,3 4,3 6,3 6,5
l1 hive,,1 2,2 4,2 6,2 2,4 6,4 2,6 4,6 6,6
l3 bee,,1 6,2
xf {TOP} {PLAIN}
"""
