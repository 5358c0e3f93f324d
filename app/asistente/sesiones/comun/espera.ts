// El nombre de un mensaje que espera: su hora en milisegundos y unas letras. Ordenados como texto,
// salen en el orden en que se escribieron.

export const idValido = (id: unknown): id is string =>
  typeof id === 'string' && /^\d{13}-[a-z0-9]{4,10}$/.test(id);

export const nuevoId = (ahora = Date.now()): string =>
  `${String(ahora).padStart(13, '0')}-${Math.random().toString(36).slice(2, 8).padEnd(4, '0')}`;
