"""Lo que tardan y gastan los papeles, medido en sus corridas, y lo que de eso se puede esperar."""
