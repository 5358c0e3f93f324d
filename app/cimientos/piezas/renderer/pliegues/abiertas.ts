// Lo que la persona abrió en la auditoría a la vista. Al cambiar de auditoría todo vuelve a cerrarse.

/** Claves de listas, renglones («fila:…») y párrafos («parrafo:…») abiertos. */
export const abiertasAqui = new Set<string>();
