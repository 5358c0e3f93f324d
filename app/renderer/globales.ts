// Lo que la aplicación usa de la página cuando se fotografía y se revisa a sí misma.
import { pintarApariencia } from './marco/apariencia.ts';
import { ajustesCielo, cieloPiezas, guardarCielo } from './marco/cielo.ts';
import { mostrarLateral } from './marco/lateral.ts';
import { pintarLetra } from './marco/letra.ts';
import { FOTO } from './marco/pagina.ts';
import { mostrar, vistaActual } from './marco/vistas.ts';

Object.assign(globalThis, {
  FOTO,
  ajustesCielo,
  guardarCielo,
  mostrar,
  mostrarLateral,
  pintarApariencia,
  pintarLetra,
});

// Los que cambian se leen cada vez.
Object.defineProperties(globalThis, {
  cieloPiezas: { get: () => cieloPiezas },
  vistaActual: { get: () => vistaActual },
});
