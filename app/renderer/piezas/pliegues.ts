// Todo lo largo empieza cerrado y se abre sólo si se pide: secciones, renglones, listas y párrafos.
//
//   lista.replaceChildren(...papeles.map(p => filaPlegable(p.clave, p.nombre, chip(p), [nota(p)])));
//   verMas(lista, 'papeles');
//   ponerCuenta($('#cuenta-papeles'), papeles.length, 'azul');
//
// Lo que la persona abre sigue abierto, por su clave, aunque la lista se pinte otra vez.
export { ponerCuenta } from './pliegues/cuenta.ts';
export { comoFunciona, filaPlegable } from './pliegues/filas.ts';
export { cortarCarta, verMas } from './pliegues/listas.ts';
export { ponerTextoCortable, renglonLargo } from './pliegues/parrafos.ts';
export {
  cerrarTodo,
  cortarAbiertas,
  montarPliegues,
  plegar,
  plegarApartado,
} from './pliegues/secciones.ts';
export { cortarParrafos } from './pliegues/todo.ts';
