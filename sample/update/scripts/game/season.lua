-- How the island looks, beside its materials.
return {
    name = "autumn",
    crystals = 7,
    first_color = Color.New(0.98, 0.45, 0.2),
    last_color = Color.New(0.8, 0.2, 0.5),
    light = Color.New(1.05, 0.95, 0.82),
}
