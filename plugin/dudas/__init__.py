"""Lo que se le pregunta a alguien: al cliente, al equipo o a quien usa la aplicación, y lo que contestó."""
