-- How the island looks. The package holds spring; by now the studio has sent out autumn.
return {
    name = "spring",
    crystals = 5,
    first_color = Color.New(0.25, 0.75, 0.85),
    last_color = Color.New(0.45, 0.4, 0.95),
    sun = Color.New(0.95, 0.9, 0.8),
    sky = Color.New(0.42, 0.48, 0.58),
    fog = Color.New(0.62, 0.75, 0.86),
}
