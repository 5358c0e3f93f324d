// Preguntar antes de actuar. Una lista que se pliega, con un botón que pregunta en su renglón:
//
//   for (const { nombre } of papeles) {
//     const hacer = nodo('button', 'boton-acento press', 'Hacerlo');
//     conPregunta(hacer, `hacer:${nombre}`, () => ({
//       q: preguntaDe('hacerPapel', { nombre }),
//       alSi: () => ponerEnLaFila(nombre),
//     }));
//     lista.append(filaPlegable(nombre, nombre, null, [botonesJuntos('botones-tarjeta', hacer)]));
//   }
//   verMas(lista, 'papeles');
//
// La pregunta abierta sobrevive a que la lista se pinte otra vez, y si la acción falla dice por qué
// (`noSePudo`) y se puede volver a intentar.

export { renglonesPregunta } from '../botones/renglones.ts';
export {
  FILAS_PREGUNTA,
  noSePudo,
  type OpcionesDePregunta,
  preguntaEn,
  preguntaQuita,
} from './abrir.ts';
export type { PanelDePregunta } from './panel.ts';
export { preguntaPorque } from './porque.ts';
export { montarPreguntas, siDeLaPregunta } from './teclado.ts';
export {
  conPregunta,
  type PreguntaArmada,
  preguntaDe,
  preguntaGlobo,
  preguntar,
  reanclarPreguntas,
} from './vivas.ts';
