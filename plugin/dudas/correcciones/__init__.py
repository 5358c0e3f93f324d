"""Lo que alguien pidió y chocó con un aviso del asistente: cómo se anota, se platica y se decide."""
