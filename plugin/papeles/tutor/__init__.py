"""Lo que se le explica de un papel a quien lo revisa, y la pregunta para comprobar que se entendió."""
