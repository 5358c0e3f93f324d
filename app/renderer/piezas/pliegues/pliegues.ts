// Todo lo largo empieza cerrado y se abre sólo si se pide: secciones, renglones, listas y párrafos.
//
//   lista.replaceChildren(...papeles.map(p => filaPlegable(p.clave, p.nombre, chip(p), [nota(p)])));
//   verMas(lista, 'papeles');
//   ponerCuenta($('#cuenta-papeles'), papeles.length, 'azul');
//
// Lo que la persona abre sigue abierto, por su clave, aunque la lista se pinte otra vez.
export { ponerCuenta } from './cuenta.ts';
export { comoFunciona, filaPlegable } from './filas.ts';
export { cortarCarta, verMas } from './listas.ts';
export { ponerTextoCortable, renglonLargo } from './parrafos.ts';
export {
  cerrarTodo,
  cortarAbiertas,
  montarPliegues,
  plegar,
  plegarApartado,
} from './secciones.ts';
export { cortarParrafos } from './todo.ts';
