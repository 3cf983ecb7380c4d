-- The game's one look: its colours and its sizes of type. Its pictures are the atlas "common".

return {
    GOLD = Color.New(1, 0.82, 0.45), -- what matters, or is chosen
    WHITE = Color.New(0.94, 0.93, 1), -- text
    PALE = Color.New(0.76, 0.74, 0.93), -- text that matters less
    DIM = Color.New(0.52, 0.5, 0.72), -- text that isn't there yet
    CARD = Color.New(0.23, 0.22, 0.43), -- what lies on a window
    NIGHT = Color.New(0.05, 0.04, 0.13), -- wells and outlines
    INK = Color.New(0.27, 0.14, 0.04), -- text on gold and on paper

    LOGO = 84, -- the game's name
    TITLE = 42,
    HEADING = 30,
    LARGE = 26, -- buttons, fields and names
    TEXT = 24,
    SMALL = 20,
}
