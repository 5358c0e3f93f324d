// Todo lo largo empieza cerrado y se abre sólo si se pide: secciones, renglones, listas y párrafos. Una
// sección del panel con su lista (cada `fila`, como en `pregunta.ts`):
//
//   const lista = con(nodo('div', 'filas'), ...papeles.map(fila));
//   $('#cuerpo-revisar')!.replaceChildren(lista);
//   verMas(lista, 'revisar');
//   ponerCuenta($('#cuenta-revisar'), papeles.length, 'azul');
//   cortarAbiertas();
//
// Lo que la persona abre sigue abierto, por su clave, aunque la lista se pinte otra vez.
export { ponerCuenta } from './cuenta.ts';
export { comoFunciona, filaPlegable, renglonQueSeAbre } from './filas.ts';
export { cortarCarta, LOS_PRIMEROS, ponerLista, verMas } from './listas.ts';
export { ponerTextoCortable, renglonLargo } from './parrafos.ts';
export {
  alAbrirSeccion,
  alCambiarAncho,
  cerrarTodo,
  cortarAbiertas,
  montarPliegues,
  plegar,
  plegarApartado,
  seccionAbierta,
  volverACortar,
} from './secciones.ts';
export { abrirTodo, cortarParrafos } from './todo.ts';
