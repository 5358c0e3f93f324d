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
export {
  FILAS_PREGUNTA,
  noSePudo,
  type OpcionesDePregunta,
  preguntaEn,
  preguntaQuita,
} from './pregunta/abrir.ts';
export type { PanelDePregunta } from './pregunta/panel.ts';
export { preguntaPorque } from './pregunta/porque.ts';
export { montarPreguntas, siDeLaPregunta } from './pregunta/teclado.ts';
export {
  conPregunta,
  type PreguntaArmada,
  preguntaDe,
  preguntaGlobo,
  preguntar,
  reanclarPreguntas,
} from './pregunta/vivas.ts';
export { renglonesPregunta } from './renglones.ts';
