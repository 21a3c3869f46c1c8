steps = 1
frames(2)
steps = 2
time(100)
steps = 3
