"""La nube del despacho, para los programas: el acceso de esta compu, lo que viaja cifrado y sus peticiones."""
