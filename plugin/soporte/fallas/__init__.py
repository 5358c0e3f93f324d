"""Lo que falló de Varemo en esta compu, para contárselo a quien lo hace."""
