-- How the island looks, beside its materials.
return {
    name = "autumn",
    crystals = 7,
    first_color = Color.New(0.61, 0.28, 0.12),
    last_color = Color.New(0.5, 0.12, 0.31),
    light = Color.New(1.05, 0.95, 0.82),
}
