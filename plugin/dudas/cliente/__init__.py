"""Lo que el despacho le escribe al cliente y a su equipo: lo que falta, en sus palabras."""
