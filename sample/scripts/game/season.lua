-- How the island looks, beside its materials. The package holds spring; by now the studio has sent
-- out autumn.
return {
    name = "spring",
    crystals = 5,
    first_color = Color.New(0.25, 0.75, 0.85),
    last_color = Color.New(0.45, 0.4, 0.95),
    light = Color.New(1, 1, 1),
}
