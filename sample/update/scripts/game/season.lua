-- How the island looks.
return {
    name = "autumn",
    crystals = 7,
    first_color = Color.New(0.98, 0.45, 0.2),
    last_color = Color.New(0.8, 0.2, 0.5),
    sun = Color.New(1, 0.78, 0.55),
    sky = Color.New(0.46, 0.42, 0.5),
    fog = Color.New(0.86, 0.7, 0.58),
}
