"""What the lessons (board/tutorials/) need of their boards, and where a player first meets each thing."""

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
# The first level of the main road that may hold a thing: level, then a pattern of its codes or marks.
DEBUTS = r"""
3    o
4    [?a-f][-|]
6    l1?|tede.*
9    [?a-f]@
12   /1?
15   egg.*
18   [?a-f]\+
22   k
29   !\d?
30   \^
33   g\d?
42   [?a-f]\d\d?
51   l[A-F]
56   s\d?(,2)?
60   [?a-f]%
80   v\d|[TUVS]
91   \#\d?
110  golw\d?
117  golm\d?
131  web\d?
141  \$\d?
181  hive|bee
201  ice\d?,\d
211  iccr.*
231  whi.*
241  tedd\d
271  mosh
301  pump.*
331  hivg.*|bee,,1
391  berr|jam
421  tede,,3.*
"""


def rows(table, number=None):
    """The words of each line of one of these tables, or of the lines of one level."""
    return [words for words in map(str.split, table.strip().splitlines()) if number in (None, int(words[0]))]
