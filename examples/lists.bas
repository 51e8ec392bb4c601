' Lists of numbers, texts and records with the macros of list.bi.
#include "list.bi"

type Planet
    declare constructor()
    declare constructor(title as string, moons as long)
    as string title
    as long moons
end type

constructor Planet()
end constructor

constructor Planet(title as string, moons as long)
    this.title = title
    this.moons = moons
end constructor

operator <(byref a as const Planet, byref b as const Planet) as boolean
    return a.moons < b.moons
end operator

ListOf(double)
ListOf(string)
ListOf(Planet)

' A macro that takes as many values as it is given
#macro fill(list, values...)
    scope
        dim as typeof((list)[0]) given(...) = { values }
        for i as integer = 0 to ubound(given)
            (list).add(given(i))
        next
    end scope
#endmacro

dim as List_double numbers
fill(numbers, 2.5, -1, 40, 3.25)
numbers.sort()
dim as double sum
foreach(number, numbers)
    sum += number
    number *= 2                 ' the item itself, not a copy
next_each
print "The sum of"; numbers.count; " numbers is"; sum; ", the largest doubled"; numbers[3]

dim as List_string words
fill(words, "pear", "fig", "quince", "apple", "plum", "date", "melon", "cherry")
words.add(words[0])             ' one of its own
words.sort()
foreach(word, words)
    print word; " ";
next_each
print

dim as List_Planet planets
fill(planets, Planet("Mars", 2), Planet("Venus", 0), Planet("Neptune", 14), Planet("Earth", 1))
planets.sort()
foreach(one, planets)
    print using "\     \ ##"; one.title; one.moons
next_each
