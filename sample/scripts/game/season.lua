-- How the island looks, beside its materials. The package holds spring; by now the studio has sent
-- out autumn.
return {
    name = "spring",
    crystals = 5,
    first_color = Color.New(0.15, 0.46, 0.53),
    last_color = Color.New(0.28, 0.25, 0.59),
    light = Color.New(1, 1, 1),
}
