// La página, de arriba abajo: qué se enciende y en qué orden.
import './marco/cielo.ts';
import './globales.ts';
import { iniciarApariencia } from './marco/apariencia.ts';
import { iniciarErrores } from './marco/errores.ts';
import { iniciarLateral } from './marco/lateral.ts';
import { iniciarLetra } from './marco/letra.ts';
import { mostrar } from './marco/vistas.ts';
import * as Hojas from './piezas/hojas.ts';
import { poner } from './piezas/iconos.ts';
import { iniciarPiezas } from './piezas/iniciar.ts';
import { cortarParrafos } from './piezas/pliegues.ts';
import { iniciarTextos } from './texto/iniciar.ts';

iniciarErrores();
iniciarTextos(cortarParrafos);
poner(document);
iniciarPiezas();

iniciarLateral();
iniciarApariencia();
iniciarLetra();

mostrar('asistente');

// Al final: cada hoja ya atiende su botón de cerrar. Aquí va cómo se cierra la que hace más que
// esconderse.
Hojas.montar(document, { cierres: {} });
