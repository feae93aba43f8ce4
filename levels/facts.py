"""The figures and lines that the catalogue keeps to.  tests/levels/check_levels.py holds it to them."""

import re


def numbers(text):
    """The numbers of a text like "1-3 7 9" as a list."""
    found = []
    for word in text.split():
        first, _, last = word.partition('-')
        found += range(int(first), int(last or first) + 1)
    return found


def rows(text):
    """A table written as text: one row a line, words parted by blanks."""
    return [line.split() for line in text.strip().splitlines()]


MAIN = list(range(1, 878)) + [888, 892, 893, 895, 897]
EVENT_SIZES = {1: 10, 2: 10, 3: 10, 4: 10, 5: 17, 6: 10, 7: 17, 8: 10}
EVENTS = [10000 * e + k for e, size in EVENT_SIZES.items() for k in range(1, size + 1)]

# Chest groups: the size counts the chest node, the group's last level, which is never played.
GROUPS = range(1, 72)
GROUP_SIZE = {g: 3 if g == 1 else (5, 6, 4, 3, 4, 2)[(g - 2) % 6] for g in GROUPS}
GROUP_PARENT = dict(zip(GROUPS, numbers('''29 41 54 66 78 89 102 113 126 138 149 162 173 185 197 209
    222 233 246 258 269 282 294 306 317 329 341 353 365 378 389''')))
GROUP_PARENT.update({g: 12 * g + 17 for g in range(32, 72)})
GROUP_TYPE = {g: 1 if g == 1 else (2, 2, 3, 3, 3, 1)[(g - 2) % 6] for g in GROUPS}
GROUP_REWARD = {g: (
    'hammer:1 hor_rocket:1 crystals:10', 'hammer:2 vert_rocket:1 crystals:10',
    'hammer:2 crystals:10' if g == 4 else 'crystals:20', 'crystals:10',
    'crystals:20' if g == 6 else 'hammer:2 crystals:10', 'unlimited_lives:60')[(g - 2) % 6] for g in GROUPS}
GROUP_REWARD[1] = 'unlimited_lives:30'
SIDES = [100000 + 1000 * g + k for g in GROUPS for k in range(1, GROUP_SIZE[g])]
CHESTS = [100000 + 1000 * g + GROUP_SIZE[g] for g in GROUPS]
PLAYED = MAIN + EVENTS + SIDES
ALL = PLAYED + CHESTS


# ---------------------------------------------------------------- what the catalogue holds

# key, then levels and lines in the main, the event and the side set (chest nodes included)
KEYS = """
init            882 882   94 94   214 214
flags           294 350   23 25   285 761
emtflags          0 0     24 48     0 0
semtoffset       78 78     0 0      0 0
semtfunnelstart  80 80     0 0      0 0
semtfunnelend    80 80     0 0      0 0
semtmoveadd     882 882   94 94   214 214
semtbegin        23 23     6 6      1 1
goal            882 2043  94 239  214 503
noobjective       0 0     24 24     0 0
mystery         877 877   94 94   214 214
star1           882 882   94 94   214 214
star2           882 882   94 94   214 214
star3           882 882   94 94   214 214
colors          882 882   94 94   214 214
philemon        881 881   94 94   214 214
boss             36 36     6 6      2 2
supp             26 26     0 0      6 6
msepr             3 3      0 0      0 0
goldmax           1 1      0 0      1 1
l1              882 3159  94 310  214 713
l2              396 639   29 43    94 140
l3              505 829   51 81    99 140
l4              800 1207  79 116  193 259
xf              882 882   94 94   214 214
spec             14 61    26 197    5 22
"""
LINES = {'main': (16547, 14, 32), 'event': (1941, 14, 33), 'side': (4474, 4, 28)}   # total, least, most of a level

# goal-order kind, lines, first main level
ORDERS = """
etede 186 6    el 176 19     eegg 93 15    jam 79 391    emosh 74 271  ebee 65 181
eb 66 1        ea 60 2       ec 57 4       ed 53 1       ee 49 4       ef 28 5
ftedd 57 241   eb@ 52 25     ea@ 49 26     ec@ 45 25     ed@ 36 25     ee@ 8 509
ef@ 3 509      eiccr 52 211  elA 10 51     elB 21 51     elC 10 52     elD 10 52
elE 9 251      eo 13 13      eb% 12 60     ea% 11 60     ec% 10 60     ed% 9 60
eice 9 201     e^ 6 88       e% 6 258      e@ 4 9
"""
# kinds, least and most target, lowest and highest median target of a kind
TARGETS = """
etede 1 16 6 6       el 27 81 48 48       eegg 3 36 11 11      jam 36 81 65 65      emosh 1 8 2 2
ebee 6 65 25 25      ftedd 1 6 4 4        eiccr 5 22 10 10     eo 2 8 3 3           eice 13 36 25 25
e^ 1 2 1 1           e% 7 15 8.5 8.5      e@ 14 25 14.5 14.5
ea,eb,ec,ed,ee,ef 10 60 27 30             ea@,eb@,ec@,ed@,ee@,ef@ 1 14 3 12
elA,elB,elC,elD,elE 5 59 13.5 18          ea%,eb%,ec%,ed% 1 5 2 3
"""
# goal families: a colour, a snail of a colour (or of any), a jelly of a colour and so on count as one
FAMILIES = {'colour': r'e[a-f]', 'e@': r'e[a-f]?@', 'e%': r'e[a-f]?%', 'elA': r'el[A-E]'}
# main levels with a goal of the family, by range
MAIN_RANGES = ['1-10', '11-30', '31-60', '61-100', '101-200', '201-300', '301-400', '401-500', '501-600',
               '601-700', '701-780', '781-877', '888-897']
MAIN_GOALS = """
etede    3 3 6 8  12  9  9 20 18 21 12 12 1
el       0 3 5 3  20 10 10 13 17 18 15 13 0
gold     0 3 3 5   7  4  8  7  9  7  7 11 0
colour   5 2 4 5   5  6 10 12  8  7  3  3 0
jam      0 0 0 0   0  0  3 12 13 11 14 15 0
eegg     0 5 4 4  17  9  4  6  4  3  3  6 0
emosh    0 0 0 0   0  7 10  6  5  8  9 14 3
ebee     0 0 0 0   5 10 14  7  6  6  0  6 1
ftedd    0 0 0 0   0  8  7  7  7  4  9  7 0
e@       2 4 3 2  12  8  2  0  4  3  2  0 0
eiccr    0 0 0 0   0 11  7  3  4  4  2  8 0
ghost    0 0 0 3  13  4  3  2  2  3  1  0 0
pumpkin  0 0 0 0   0  0  9  4  3  4  4  2 0
elA      0 0 4 4   6  3  1  1  0  1  0  0 0
e%       0 0 1 6   3  4  3  0  0  0  0  0 0
eo       0 1 1 0   0  0  1  2  4  1  0  0 0
eice     0 0 0 0   0  7  0  0  0  0  0  0 0
e^       0 0 0 1   0  0  0  2  2  0  0  0 0
"""
SIDE_GOALS = """el 37 etede 32 eegg 23 gold 23 colour 19 e@ 13 ebee 10 jam 10 eiccr 8 ftedd 8 emosh 8
                elA 7 ghost 7 pumpkin 6 eo 2 eice 2 e% 1 e^ 1"""
LAST_GOAL = {'e%': 381, 'elA': 623, 'e@': 758, 'ghost': 708, 'eo': 638, 'e^': 540, 'eice': 230}   # in the main set
# levels with one, two, three and four goals besides the move budget
GOAL_COUNTS = {'main': (750, 43, 31, 58), 'event': (59, 25, 4, 6), 'side': (175, 16, 10, 13)}

# main levels by range: least, median and most moves; levels with 4, 5 and 6 colours; fewest, median and most
# open cells; levels that open all 81; median lines of a level; median third star score
MAIN_DESIGN = """
20 25 30   0  6  4   35 74   77    0  21    42500
20 25 30   0 10 10   54 74   81    1  20.5  47500
23 29 35   0 12 18   53 72.5 81    4  21    70000
20 29 40   2 16 22   54 73   81    6  19.5  65850
20 27 35   0 37 63   50 71.5 81    3  18    69950
20 27 37   1 26 73   51 73   81   17  18    50000
18 25 32   1 31 68   51 74   81   13  17    29000
20 25 30   0 34 66   45 73   81   14  18    60000
18 26 34   0 34 66   55 72   81   19  18    65000
22 26 30   0 62 38   56 72   81   14  20    60000
21 26 29   0 44 36   56 74.5 81   12  18    50000
23 25 28   0 24 73   51 73   81   16  19    25000
24 25 26   0  0  5   66 69   81    1  18    12000
"""

HARD = numbers("""17 24 27 34 36 45 49 50 58 65 70 73 82 86 97 103 107 112 119 127 133 137 140 143 147 150 154 156 159
    167 174 175 179 184 186 189 196 200 206 208 213 219 223 224 227 233 237 239 245 249 253 259 260 263 265 266 270 273
    279 283 284 293 297 299 305 309 313 319 323 325 330 335 339 343 349 355 360 363 367 371 377 381 387 393 397 401 407
    411 417 427 431 437 441 443 447 453 461 467 471 483 487 491 497 501 507 513 517 521 527 531 537 543 547 551 561 567
    573 577 581 587 591 603 607 611 617 621 627 633 637 641 651 657 663 667 671 677 681 687 693 697 701 707 711 717 723
    731 737 741 753 757 761 767 771 777 783 787 791 797 801 807 813 817 827 831 837 843 847 851 857 861 867 873 897
    10006 20008 20010 40008 50008 50011 50016 70008 70011 70016""")
RESKIN = {
    1: numbers("""15-17 21 28 35 36 46 47 70 71 82 83 106 107 113 114 128 136 160 173 185 186 192 214 223 237 245 250
        260 261 268 275 284 312 325 10001 10006 20002"""),
    2: numbers("""6-8 12 18 29 33 34 45 49 50 55 63-65 74 85 86 97 98 115 133 134 146 153 154 168 169 175 187 199 200
        208 219 233 239 256 262 263 276 283 313 320 329 344 348 359 373 374 384 387 388 408 409 411 430 431 448 449 464
        466 467 478 479 488 489 491 506 507 513-515 533 534 547 548 551 552 568 591 593 601-603 611 634 647-649 663 666
        667 669 677 678 697 699 700 712 713 717 721-723 742 743 769-772 781-784 837-839 871 872 874
        10002 10007 20006 20008 30001 30006 30007 60003 60004 80002 80009 80010"""),
    3: numbers('421-423 435 444 516 517 580 583 613 614 626 627 798 888')}
SIDE_RESKIN = {1: 12, 2: 32, 3: 0}
SIZE = {(9, 8): [8, 29, 48, 101, 106, 439, 103002, 108002, 126002, 127004], (9, 7): [108003]}

BOSS = numbers("""30 60 90 120 150 180 210 240 270 300 330 360 390 420 450 480 510 540 570 600 630 660 690 720 750 780
    810 840 870 131 132 135 145 185 194 334 20010 30003 30005 30008 30010 40010 112001 145001""")
BOSS_LINES = {'1 3 1 1 5': 23, '4 1 1 0 5': 7, '4 2 1 0 5': 3, '1 1 1 1 5': 2, '2 1 1 1 5': 2, '2 2 1 1 4': 1,
              '2 1 1 1 3': 1, '2 2 1 1 3': 1, '4 3 1 0 5': 1, '1 2 1 1 5': 1, '1 2 1 1 4': 1, '4 1 1 0 3': 1}
COLLECT = [e * 10000 + k for e in (5, 7) for k in range(1, 17) if k % 4]     # events 5 and 7 without their doors
FLOORS = {5: ('eb', 'ed', 'ea', 'ef'), 7: ('ef', 'ea', 'ed', 'eb')}          # what a floor's levels collect

# moves, colours 4/5/6, third star score, levels by goal family
EVENT_DESIGN = """
1  25 26.5 30  0 1 9    30000 120000  colour 2 e@ 2 eegg 2 etede 2 el 2
2  23 26   30  0 3 7    16000 180000  colour 2 e@ 2 eegg 2 etede 2 el 1 gold 1
3  25 28.5 33  0 2 8    16000 140000  colour 4 etede 3 el 3
4  23 28   35  0 1 9    12000 79000   e@ 4 eiccr 3 colour 2 el 1
5  24 29   40  1 1 15   10000 91275   colour 12 etede 4 gold 1
6  21 23.5 30  0 1 9    25000 130000  colour 2 etede 2 el 2 eiccr 2 emosh 2
7  23 27   28  0 4 13   10000 90000   colour 12 etede 4 eo 1 gold 1
8  20 27   29  0 5 5    12000 80000   etede 3 el 3 emosh 2 eegg 1 jam 1
"""

# code word, lines, first main level (0: in no main level)
CODES = {
    'l1': """? 1185 1  a 94 1  b 94 1  c 77 1  d 61 1  e 52 3  f 10 244
        ?+ 102 18  a+ 8 31  b+ 8 353  c+ 3 374  e+ 8 484
        ?| 72 4  a| 4 110  b| 8 110  c| 9 110  d| 5 366  e| 6 366  f| 4 366
        ?- 87 4  a- 2 117  b- 5 31  c- 7 53  d- 4 53  e- 5 13  f- 1 499
        ?@ 4 9  a@ 49 26  b@ 52 9  c@ 45 25  d@ 36 25  e@ 8 509  f@ 3 509
        ?% 5 258  a% 12 60  b% 13 60  c% 10 60  d% 9 60  e% 1 381  f% 1 381
        ?15 7 42  ?20 4 43  ?25 3 62  ?35 1 100  a15 1 42  ^ 57 30  o 211 3
        ! 188 29  !1 148 29  !2 70 46  !3 19 67  !4 18 68  g 174 33  g1 54 84  g2 22 126  g3 6 171  g4 7 256
        golw 63 110  golw1 77 161  golw2 21 213  golw3 7 286  golw4 9 501  golm 50 117  golm1 22 356  golm2 15 541
        # 38 91  #1 14 151  $ 12 141  k 97 22
        egg@ 3 71  egg@1 7 71  egg@2 6 71  egg@3 6 71  egg@4 3 123
        egg@,4 17 15  egg@1,4 35 15  egg@2,4 53 15  egg@3,4 26 70  egg@4,4 28 106
        iccr,2 22 211  iccr1,2 35 228  iccr2,2 30 213  mosh 74 271  home 74 271  hive 44 181  hivg,,1 21 331
        pump2 32 301  ston 33 231  dama 17 421  v 17 80  v1 3 80  v2 9 80  v3 3 157""",
    'l2': """l 300 6  l1 200 63  lA 10 51  lB 21 51  lC 10 52  lD 10 52  lE 9 251  jam 35 657  berr 79 391
        pata 74 271  patb 74 271""",
    'l3': """/ 274 12  /1 71 39  s 165 56  s2 2 130  s1,2 50 56  s2,2 88 58  web 3 584  web1 5 284  web2 18 131
        ice,1 3 241  ice,2 89 205  ice1,2 88 202  ice2,2 53 201
        ice,1,5 5 583  ice,1,6 5 583  ice,1,7 7 580  ice,1,8 6 580
        ice1,1,5 14 421  ice1,1,6 14 421  ice1,1,7 13 421  ice1,1,8 12 421  bee 44 181  bee,,1 21 331""",
    'l4': """: 1021 1  tede,,,1,1 106 8  tede,,,2,2 122 6  tede,,,3,3 28 408  tede,,,1,2 4 0  tede,,,2,1 4 0
        tede,,,,1 5 0  tede,,,1 1 0  tede,,3,1,1 15 421
        tedd1 57 241  tedd2 56 241  tedd3 54 241  tedd4 35 241  tedd5 22 241  tedd6 7 267
        whil2,2,1 32 231  whil2,1,1 1 295  whil,,1 1 0  whir2,2,1 10 231  whir2,1,1 1 295"""}
CODES = {layer: {w[0]: (int(w[1]), int(w[2])) for w in zip(*[iter(text.split())] * 3)}
         for layer, text in CODES.items()}
# main levels that use a code of the family: layer, pattern, levels, first level
MAIN_CODES = """
l1 \\?|[a-f] 882 1      l1 o 163 3           l1 [?a-f]- 86 4       l1 [?a-f]\\| 73 4    l1 [?a-f]@ 42 9
l1 egg@ 65 15          l1 [?a-f]\\+ 101 18  l1 k 71 22            l1 ! 212 29          l1 \\^ 43 30
l1 g 162 33            l1 [?a-f]% 17 60     l1 v 16 80            l1 # 34 91           l1 golw 92 110
l1 golm 69 117         l1 \\$ 11 141        l1 hive 37 181        l1 iccr 39 211       l1 ston 27 231
l1 mosh 62 271         l1 home 62 271       l1 pump 26 301        l1 hivg 18 331       l1 dama 17 421
l2 l 246 6             l2 l[A-E] 20 51      l2 pata 62 271        l2 patb 62 271       l2 berr 68 391
l2 jam 28 657          l3 / 233 12          l3 s 160 56           l3 web 14 131        l3 bee 55 181
l3 ice 121 201         l4 : 762 1           l4 tede 134 6         l4 whil 28 231       l4 whir 10 231
l4 tedd 49 241
"""
# layer, start words, step words, arrows
STROKES = """
l1 17046 7372 65449
l2 4179 2216 22781
l3 4604 1041 4117
l4 5606 1991 6581
"""

BLOCKS = ['0,0,3,3', '3,0,6,3', '6,0,9,3', '0,3,3,6', '3,3,6,6', '6,3,9,6', '0,6,3,9', '3,6,6,9', '6,6,9,9']
# pattern character, uses, main, event and side levels, first main level
MARKS = """
, 80039 858 93 209 1
. 10448 882 94 214 1
& 804 71 3 23 22
X 2999 48 3 12 1
Y 667 27 1 6 27
Z 1501 32 2 5 1
T 283 20 2 4 80
U 9 4 0 0 82
V 103 11 1 0 82
S 40 7 0 0 82
t 45 8 1 3 75
u 112 52 3 4 2
v 6 3 1 0 274
x 78 18 2 9 80
z 27 12 1 0 143
w 1182 196 16 48 27
* 1287 219 19 57 27
< 693 61 4 14 13
"""
CHAINS = {'.<X': 327, '.<Z': 182, '.<Y': 91, 't<X': 20, '&<X': 11, 't<Y': 9, '.<V': 9, '.<t': 8, '.<T': 7, 'u<Y': 6}

# refill: by range the mean length of the move-add lists, their median first number, the median attempt with the
# first positive number, the lists that end in 5 10 20, and the levels with "philemon 1"
REFILL_RANGES = """
1-100    5.6 -3 3 37 25
101-200  6.2 -3 4 80 32
201-300  7.9 -5 5 77 44
301-400  8.6 -6 5 64 35
401-500  8.7 -4 5 93 16
501-600  8.7 -5 5 89 19
601-700  8.4 -5 5 93 4
701-800  8.8 -5 5 91 7
801-897 10.0 -4 6 75 2
event    6.7 -5 4 69 22
side     6.5 -4 4 157 50
"""
MOVE_ADD_LENGTHS = {2: 6, 3: 14, 4: 104, 5: 173, 6: 202, 7: 235, 8: 139, 9: 28, 10: 12, 11: 16, 12: 164, 13: 59,
                    14: 26, 15: 10, 16: 2}
MOVE_ADD_FIRST = {-5: 364, -4: 211, -3: 191, -2: 101, -6: 92, -10: 63, 0: 33}
MOVE_ADD_POSITIVE = numbers('1-6 8 12 18-20 28 767 835 853 10006 105001 127001 129001 132001 162003')
MOVE_ADD_COMMON = {
    '-5 0 5 10 20': 24, '-3 5 10 20': 19, '-3 0 5 10 20': 18, '-5 5 10 20': 18,
    '-5 -5 -4 -4 -3 -3 -2 -2 -1 5 10 20': 18, '-2 0 5 10 20': 16, '-4 -4 -3 -3 -2 -2 -1 -1 0 5 10 20': 16,
    '-4 -3 -2 -1 5 10 20': 15, '-5 -4 -3 -1 5 10 20': 15}
OFFSET = numbers("""1-6 13 14 16 18 21 24 27 30-33 35 36 38 39 42-47 49 50 55 57 58 61-68 70-75 79-83 85-90 92-95 97 98
    100-107 109 112 114 115 117-119""")
FUNNEL = sorted(OFFSET + [26, 113])
BEGIN = dict.fromkeys(numbers('1-3 5 9 12 13 15 51 91 181 211 301 40001 50017 70007 70017'), '2')
BEGIN.update(dict.fromkeys(numbers('6 10 16 19 20 22 23 26 30 331 50004 70004 156002'), '1'))

STRIPES = '?<-?<|?<-' + '?<-?<|' * 9          # 11 "?-" and 10 "?|", the stem of the long mystery lists
MYSTERY_COMMON = {                             # list, levels, main levels (None: any)
    STRIPES + '?<+^': (343, 242), STRIPES + '?<+?<+^': (299, 207), '?<-?<|?<+?<+': (159, 131),
    '?<-?<|' * 4 + '?<+^': (137, 116), STRIPES + '?<+': (103, None), '?<-' * 6 + '?<|?<+^': (30, None)}
MIXED = 'b<-c<|d<-e<-b<|c<-d<|e<-b<|c<-d<|e<-b<|c<-d<|e<-b<|c<-d<|e<-b<|c<+d<+^'
MYSTERY_COLOURED = {3: 'e<-e<|a<-a<|', 177: MIXED, 30009: MIXED}
MYSTERY_NONE = [297, 301, 303, 305, 314]

SPEC_LEVELS = numbers("""3 4 32 52 53 57 77 78 179 235 251 290 309 311 50001-50003 50005-50007 50009-50011 50013-50015
    50017 70001-70003 70005-70007 70009-70011 70013-70015 70017 104001 105002 126004 145003 145005""")
SPEC_LISTS = {
    '?': 118, 'abcddef': 39, 'abcdeeff': 6, 'abcddeeff': 6, 'aabbcdeff': 6, 'abcdeff': 2, 'aabccdeeff': 2,
    '?' * 12 + 'gg': 34, '?' * 10 + 'gg': 16, '?' * 7 + 'g': 2, 'g': 3, '?' * 8 + 'kk': 18,
    '?' * 14 + 'g<o<l<m': 6, 'g<o<l<m????': 1, '?' * 17 + '<|?<-?<+': 6, '?' * 18 + '<|?<-?<+': 1,
    '?' * 10 + 'o': 2, '?' * 9 + 'o': 2, '?' * 8 + 'o': 3, '?' * 7 + 'o': 1, '?' * 24 + 'o': 1,
    '?' * 14 + '<2<0': 2, '?' * 14 + '<2<5': 1, '?' * 16 + '<2<5': 1, '?' * 20 + '<2<5': 1}


def set_of(number):
    return 'main' if number < 10000 else 'event' if number < 100000 else 'side'


def goal_family(kind):
    """Goals of one sort whatever their colour: "eb" is a colour, "ea@" a snail "e@", "elB" a jelly "elA"."""
    if re.fullmatch('e[a-f]', kind):
        return 'colour'
    return re.sub('^el[A-E]$', 'elA', re.sub('^e[a-f]([@%])$', r'e\1', kind))


def code_family(code):
    """A piece code without its counters; a colour reads "?", a jelly's colour "A"."""
    letters = re.match(r'[^\d,]+', code).group()
    return re.sub('^l[A-E]$', 'lA', re.sub(r'^[a-f](?=$|[-|+@%]$)', '?', letters))


TARGET_SPANS = {'gold': (2, 12), 'pumpkin': (2, 8), **{
    kind: (int(least), int(most)) for kinds, least, most, _, _ in zip(*[iter(TARGETS.split())] * 5)
    for kind in kinds.split(',')}}
MAIN_OF = {name: [number for number in numbers(name) if number in MAIN] for name in MAIN_RANGES}
GHOSTS_WITHOUT_GOAL = [94, 163, 347, 122003]


# ---------------------------------------------------------------- levels that are fixed to the letter

PLAIN = ' '.join(f'{block} ,,,,,,,,,' for block in BLOCKS[3:])
TOP = ' '.join(f'{block} ...,,,,,,' for block in BLOCKS[:3])
WHOLE = f"""
level 1
init 9 9 4
goal moves 20
semtoffset 0
semtmoveadd 7 20
semtfunnelstart 0
semtfunnelend 0
semtbegin 2
mystery ?<-?<|?<+?<+
goal order eb 10
goal order ed 10
star1 20000
star2 30000
star3 40000
colors 5
philemon 1
l1 ? 1,2 vvvv> 2,2 vv 3,2 5,2 >>vvvv< 4,5
l1 d 4,2 v<v 5,4 2,5
l1 b 5,3 3,5 5,5
l1 c 6,3 6,5 4,6
l1 a 4,4 6,4 3,6 5,6
l4 : 0,0 vvvvvvvv>>>>>>>>^<<<<<<< 1,0 v>>>>>>>vvvvv 2,0 >>>>>>
xf 0,0,3,3 XXXXXX,.. 3,0,6,3 ,,,,,,... 6,0,9,3 ZZZZZZ.., {PLAIN}
level 17
init 9 9 4
flags reskin 1
flags hard 1
semtmoveadd -10 -8 -5 1 5 10 20
goal moves 26
mystery {STRIPES}?<+?<+^
goal order eegg 10
star1 8300
star2 20000
star3 30000
colors 5
philemon 0
l1 ? 0,0 vv>v>>^>>v>>^>^<<v 1,0 v>v 2,0 >v>>^>>> 4,0
l1 egg@1,4 4,3 7,4 1,4
l1 egg@2,4 2,4 >>>>
l1 egg@,4 0,8 8,8
l4 : 0,3 vv 8,3 vv
xf {TOP} {PLAIN}
level 181
init 9 9 4
semtmoveadd -3 0 5 10 20
semtbegin 2
goal moves 25
mystery ?<-?<-?<-?<-?<-?<-?<|?<+^
goal order ebee 25
star1 15000
star2 61100
star3 91650
colors 5
philemon 0
l1 ? 1,1 vvvvvvv>>>>>>^>^<<v<<<<^>>>^>>>^<< 2,1 v 3,1 >>>v>>v 7,1 0,2 vvvvv 2,4 v>
l1 e 3,2
l1 a 4,2 5,3 3,3
l1 d 5,2 6,3 2,3
l1 b 4,3 7,3
l1 hive 3,4 >>
l3 bee 3,4 >>
l4 : 0,0 v 1,0 >>>>>>>v 4,5 0,8 8,8
xf 0,0,3,3 ,,,,...,, 3,0,6,3 ,,,...,,, 6,0,9,3 ,,,..,,,. {PLAIN}
level 870
init 9 9 4
semtmoveadd -5 -4 -2 -1 0 5 10 20
goal moves 24
mystery {STRIPES}?<+
goal order ea 28
goal order eb 27
goal order ee 28
goal order ef 27
star1 50000
star2 80000
star3 115000
colors 6
philemon 0
boss 1 3 1 1 5
l1 o 0,0 8,8
l1 ? 1,0 >v>vv<v<<^>^<^ 3,0 >vv>v>vv>v>v 5,0 v>v>vv>v 6,0 >>vvv 5,5 vvv>> 4,6 vv 6,7
l1 ston 7,1 1,7
l1 e 0,5 2,5 3,6 3,8
l1 f 1,5 3,5 3,7
l1 a 0,6 2,6 0,8 2,8
l1 b 1,6 2,7 0,7 1,8
l3 s 0,4 2,4 4,6 4,8
l3 s2,2 1,4 4,7
l4 : 1,1 2,2 4,3 vv 3,4 5,4 6,6 7,7
l4 whil2,2,1 7,1
l4 whir2,2,1 1,7
xf {TOP} {PLAIN}
level 897
init 9 9 4
flags hard 1
semtmoveadd -3 -2 -2 -4 -5 -3 -2 -1 -1 0 2 5 10 20
goal moves 26
mystery ?<-?<|?<+?<+
goal order emosh 4
star1 2000
star2 8000
star3 12000
colors 6
philemon 0
l1 mosh 0,0 8,0 0,8 8,8
l1 ? 1,0 >v>v>v 3,0 >v>v 5,0 >v 7,0 8,1 vvvvvv 0,1 vvvvvv 1,2 vvvv 7,2 vvvv 2,3 vv 6,3 vv 4,5 vvv>>> 3,6 vv<< 5,6 v> 2,7
l1 o 3,4 5,4
l1 home 4,4
l2 pata 0,0 8,0 4,4 0,8 8,8
l2 patb 0,1 vvvvvv 8,1 vvvvvv 1,4 >> 5,4 >>
l4 : 1,1 2,2 6,2 7,1 3,3 5,3 3,5 5,5 2,6 6,6 1,7 7,7
xf {TOP} {PLAIN}
level 50005
init 9 9 4
semtmoveadd -4 -4 -3 0 5 15 20
noobjective 1
goal moves 30
G1 emtflags 1
G!1 emtflags 2
mystery {STRIPES}?<+^
goal order ed 30
goal order ef 30
star1 40000
star2 60850
star3 91275
colors 6
philemon 0
l1 ? 0,0 vvvv>>>>>>>>^<<<<<<<^>>>>>>>^<<<<<<<^>>>>>>>
l3 / 0,4 >>>>>>>>
l4 : 3,5 5,5
xf {TOP} {PLAIN}
spec 0,0 abcddef
spec 1,0 abcddef
spec 2,0 abcddef
spec 3,0 abcddef
spec 4,0 abcddef
spec 5,0 abcddef
spec 6,0 abcddef
spec 7,0 abcddef
spec 8,0 abcddef
level 101002
init 9 9 4
flags reskin 2
flags depend 0 main:29 main:29-1
flags chest_type 1
semtmoveadd -5 0 3 10 20
goal moves 24
mystery {STRIPES}?<+^
goal order etede 5
star1 30000
star2 50000
star3 70000
colors 6
philemon 0
l1 ? 0,0 vv>vvvvvv>>>>>>>^<<<<<<^>>>>>> 1,0 v>vvvv>>>>>^> 2,0 >vvvv>>>^>^>^<<v<v<^^>^>>> 4,0 0,4 0,6 vv
l2 l 0,0 vv>vvvvvv>>>>>>>^<<<<<<^>>>>>> 1,0 v>vvvv>>>>>^> 2,0 >vvvv>>>^>^>^<<v<v<^^>^>>> 4,0 0,4 0,6 vv
l4 tede,,,2,2 0,0 6,0 3,3 0,6 6,6
l4 : 0,3 8,3 0,5 8,5
xf {TOP} 0,3,3,6 ,,,.,,,,, 3,3,6,6 ,,,,,,,,, 6,3,9,6 ,,,,,.,,, 0,6,3,9 ,,,,,,,,, 3,6,6,9 ,,,,,,,,, 6,6,9,9 ,,,,,,,,, \
0,2,1,3 w 0,6,1,7 * 8,2,9,3 w 8,6,9,7 *
"""

# single lines that are fixed, in their order within the level
SOME_LINES = f"""
level 2
semtmoveadd 10 20
level 3
mystery e<-e<|a<-a<|
spec 1,1 ??????????o
spec 2,1 ??????????o
spec 3,1 ?????????o
spec 4,1 ?????????o
spec 5,1 ???????o
spec 6,1 ????????o
spec 7,1 ????????o
spec 0,2 ????????o
level 13
xf 0,0,3,3 .<XXX.<XXX.<XXX 3,0,6,3 XXXXXXXXX 6,0,9,3 XXXXXXXXX 0,3,3,6 .<XXX.<XXX.<XXX 3,3,6,6 XXXXXXXXX 6,3,9,6 \
X.<XXX.<XXX.<XX 0,6,3,9 .<XXX.<XXX.<XXX 3,6,6,9 XXXXXXXXX 6,6,9,9 XXXXXXXXX
level 14
semtmoveadd -4 0 5 20
level 22
goldmax 3
goal moves 24
goal gold 7
star1 4000
star2 15000
star3 30000
xf 0,0,3,3 ,,,...,,, 3,0,6,3 ,,,...,,, 6,0,9,3 ,,,...,,, 0,3,3,6 ,,,,,,,,, 3,3,6,6 ,,,,,,,,, 6,3,9,6 ,,,,,,,,, \
0,6,3,9 &&,..&,,, 3,6,6,9 ,,,&&&,,, 6,6,9,9 ,&&&..,,,
level 30
goal moves 30
goal order ea 45
goal order eb 45
star1 60000
star2 90000
star3 125000
boss 1 1 1 1 5
level 43
semtmoveadd -3 -3 0 5 10 -5 15 25
level 44
xf 0,0,3,3 YYYYYYYYY 3,0,6,3 YYYYYYYYY 6,0,9,3 YYYYYYYYY 0,3,3,6 YYYYYYYYY 3,3,6,6 YYYYYYYYY 6,3,9,6 YYYYYYYYY \
0,6,3,9 YYYYYY.<Y.<Y.<Y 3,6,6,9 YYYYYY.<Y.<Y.<Y 6,6,9,9 YYYYYY.<Y.<Y.<Y
level 76
xf 0,0,3,3 ...,,,,,, 3,0,6,3 u,,u,,u,, 6,0,9,3 u,,u,,u,, 0,3,3,6 ,,,,,,,,, 3,3,6,6 u,,u,,u,, 6,3,9,6 u,,u,,u,, \
0,6,3,9 ,,,,,,,,, 3,6,6,9 u,,u,,u,, 6,6,9,9 u,,u,,&<u&& 0,8,1,9 w 3,0,4,1 * 1,8,2,9 w 4,0,5,1 * 2,8,3,9 w 5,0,6,1 * \
3,8,4,9 w 6,0,7,1 * 4,8,5,9 w 7,0,8,1 * 5,8,6,9 w 8,0,9,1 *
level 91
goal moves 20
goal ghost -1
star1 3000
star2 20000
star3 40000
level 98
semtfunnelstart 40
level 210
semtmoveadd -2 -5 -2 -5 -120 5 15 20
level 241
l4 tedd5 8,4 vvvv
level 253
semtmoveadd -5 -10 -5 -10 -10 -5 -4 -3 -5 -4 -4 -1 0 5 10 20
level 257
l4 tedd1 0,7 v>^
level 265
semtmoveadd -10 -9 -6 -10 -6 -5 -6 -10 -5 -5 -2 -2 0 5 10 20
level 275
semtmoveadd -5 10 20 30
level 290
spec 4,0 g
level 301
goal moves 25
goal pumpkin auto
supp pumpkin 5
star1 5000
star2 10000
star3 15000
level 309
spec 4,0 g
level 380
xf 0,0,3,3 ...,,,TTT 3,0,6,3 ...,,,TTT 6,0,9,3 ...,,,TTT 0,3,3,6 ,,,,,,,,, 3,3,6,6 ,,,,,,,,, 6,3,9,6 ,,,,,,,,, \
0,6,3,9 TTT,,,,,, 3,6,6,9 TTT,,,,,, 6,6,9,9 TTT,,,,,, 8,2,9,3 x 0,2,1,3 * 8,6,9,7 x 0,6,1,7 *
level 488
star1 20000
star2 50000
star3 800000
level 30006
semtmoveadd -10 -20 -10 -5 -10 -10 -6 -6 -5 -3 -1 5 10 20 25
level 50001
init 9 9 4
semtmoveadd 0 5 10 20
G1 emtflags 1
G!1 emtflags 2
goal moves 30
noobjective 1
goal order eb 35
star1 20000
star2 40000
star3 60000
level 50017
goal gold 120
level 70017
goal gold 60
level 116001
supp pumpkin 6
level 145005
spec 4,0 g
"""
TO_THE_LETTER = [int(number) for number in re.findall(r'^level (\d+)', WHOLE, flags=re.MULTILINE)]


# ---------------------------------------------------------------- lessons

# Levels that teach: the first swap their lesson forces, the shape it must make whatever the dice say,
# and the code that must lie on a matched cell ("in") or beside one ("by").
LESSONS = r"""
1     4,3 4,4 three  -
2     2,4 3,4 four   -
3     4,3 5,3 square -
5     4,3 4,4 five   -
9     4,5 4,6 three  in l1 [?a-f]@
12    4,0 4,1 three  in l3 /
13    4,6 4,7 three  -
15    4,3 4,4 three  by l1 egg
19    4,3 4,4 three  in l2 l
22    4,6 5,6 three  -
51    2,2 3,2 three  in l2 l[A-E]
91    4,3 4,4 three  by l1 \#
181   4,2 4,3 three  by l3 bee
211   4,3 4,4 three  by l1 iccr
301   1,0 1,1 three  by l1 pump
331   4,0 4,1 three  by l3 bee
391   4,3 4,4 three  in l2 berr
40001 4,3 4,4 three  by l1 iccr
50001 4,6 4,7 three  -
50004 2,4 3,4 three  -
50017 2,7 3,7 three  -
70001 4,6 4,7 three  -
70017 2,7 3,7 three  -
"""
# What a lesson points at: level, layer, code, path.
POINTED = r"""
6     l2 l         1,5 vv>>^<^> 5,5 vv>>^<^>
6     l4 tede      1,5 5,5
10    l1 [?a-f]@   4,7
15    l1 egg       3,5 >>
22    l1 k         4,4
26    l1 a         4,4
91    l1 \#        3,5 >> 2,6 >>>> 1,7 >>>>>> 0,8 >>>>>>>>
211   l1 iccr      3,5 >>
301   l1 pump      1,2
331   l1 hivg      4,2 4,7
40001 l1 iccr      3,5 >>
50004 l4 tede      4,4
50017 l1 k         2,5
70017 l1 k         2,5
"""
