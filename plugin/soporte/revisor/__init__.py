"""Lo que sale de esta compu hacia quien hace Varemo nunca lleva datos de clientes: aquí se revisa."""
