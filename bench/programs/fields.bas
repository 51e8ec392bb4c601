' Particles that bounce in a box
type particle
    as double x, y, vx, vy
    as long bounces
end type
const COUNT = 2000, STEPS = 150000
dim shared as particle swarm(COUNT - 1)

for i as integer = 0 to COUNT - 1
    swarm(i).x = i / COUNT
    swarm(i).vx = 0.001 * (i mod 7 + 1)
    swarm(i).vy = 0.001 * (i mod 5 + 1)
next
for turn as integer = 1 to STEPS
    for i as integer = 0 to COUNT - 1
        with swarm(i)
            .x += .vx
            .y += .vy
            if .x < 0 orelse .x > 1 then
                .vx = -.vx
                .bounces += 1
            end if
            if .y < 0 orelse .y > 1 then
                .vy = -.vy
                .bounces += 1
            end if
        end with
    next
next
dim as integer bounces
for i as integer = 0 to COUNT - 1
    bounces += swarm(i).bounces
next
print bounces
