// Platicar algo con el asistente, aparte del chat. Todo «Aclarar» y todo «Platicarlo» de un pendiente o de
// una corrección abre la misma hoja:
//
//   platicar({ pendiente: p });
//   platicar({ correccion: { id: 'C4', que: 'Quitar a un cliente', aviso } });
import type { Asunto } from '../comun/asunto.ts';
import { abrirPlatica } from './hoja.ts';

export type { Asunto, CorreccionParaPlaticar } from '../comun/asunto.ts';

export const platicar = (asunto: Asunto): void => abrirPlatica(asunto);
