// La página, de arriba abajo: qué se enciende y en qué orden.
import './marco/cielo.ts';
import './globales.ts';
import { iniciarApariencia } from './marco/apariencia.ts';
import { iniciarErrores } from './marco/errores.ts';
import { iniciarLateral } from './marco/lateral.ts';
import { iniciarLetra } from './marco/letra.ts';
import { mostrar } from './marco/vistas.ts';
import { poner } from './piezas/iconos.ts';

iniciarErrores();
poner(document);

iniciarLateral();
iniciarApariencia();
iniciarLetra();

mostrar('asistente');
