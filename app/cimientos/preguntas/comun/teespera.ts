// Lo que se le dice a la persona antes y después de actuar. Las demás partes entran por aquí.
export { HACE } from './acciones/acciones.ts';
export { DE_LA_FILA, SE_DETIENE, SIN_ENVIAR } from './acciones/frases.ts';
export { aproximado, cuantoLleva, llevaDeRevisar, porcentaje } from './costo.ts';
export { legajoCerrado, visibleDeRespuesta } from './despues.ts';
export { QUITA } from './fijas.ts';
export { cabe, gastaDe, quedaDe } from './limite.ts';
export { pregunta, preguntaTanda } from './pregunta.ts';
export { TANDA, tanda } from './tanda.ts';
