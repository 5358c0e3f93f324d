// Quién pinta cada parte del panel, en el orden en que se ve. Un tema nuevo suma aquí sus pintores.
import { pintores as ahora } from '../ahora/tarjeta.ts';
import { pintores as alEquipo } from '../al_equipo/seccion.ts';
import { pintores as fuera } from '../auditorias/fuera.ts';
import { pintores as nombre } from '../auditorias/renombrar.ts';
import { pintores as calificacion } from '../calificacion/sola.ts';
import { pintores as capacidad } from '../capacidad/parte.ts';
import { pintores as cliente } from '../cliente/seccion.ts';
import { pintores as copias } from '../copias/iniciar.ts';
import { pintores as permisos } from '../copias/permisos.ts';
import { pintores as avisosDelAsistente } from '../correcciones/avisos.ts';
import { pintores as correcciones } from '../correcciones/seccion.ts';
import { pintores as ejemplo } from '../ejemplo/letrero.ts';
import { pintores as fechas } from '../fechas/calendario.ts';
import { pintores as memoria } from '../fila/memoria.ts';
import { pintores as loQueLleva } from '../fila/preparacion.ts';
import { pintores as ligas } from '../ligas/aviso.ts';
import { pintores as mejoras } from '../mejoras/seccion.ts';
import { pintores as mientras } from '../mientras/tarjeta.ts';
import { pintores as destraba } from '../papeles/destraba.ts';
import { pintores as falta } from '../papeles/falta.ts';
import { pintores as instruir } from '../papeles/instruir.ts';
import { pintores as programa } from '../papeles/programa.ts';
import { pintores as revisar } from '../papeles/revisar.ts';
import { pintores as rubros } from '../papeles/rubros.ts';
import { pintores as delPrograma } from '../pendientes/del_programa.ts';
import { pintores as pendientes } from '../pendientes/seccion.ts';
import { pintores as preparar } from '../preparacion/tarjeta.ts';
import { pintores as revision } from '../revision/hoja.ts';
import { pintores as rutina } from '../rutina/panel.ts';
import { pintores as sat } from '../sat/seccion.ts';
import { pintores as tablero } from '../tablero/seccion.ts';
import { pintores as tarjetas } from '../tarjetas/chat.ts';
import { pintores as ficha } from '../tarjetas/ficha.ts';
import { pintores as materialidad } from '../visitas/materialidad.ts';
import { pintores as visitas } from '../visitas/seccion.ts';
import { pintores as avance } from './avance.ts';
import { pintores as teEspera } from './teespera.ts';
import type { Pintor } from './visor.ts';

export const PINTORES: readonly Pintor[] = [
  ...nombre,
  ...ejemplo,
  ...rutina,
  ...mientras,
  // Lo que se pide solo ya está pedido cuando se pinta lo que espera.
  ...calificacion,
  ...teEspera,
  ...permisos,
  ...copias,
  ...fuera,
  ...ligas,
  ...memoria,
  ...loQueLleva,
  ...preparar,
  ...avance,
  ...ahora,
  ...capacidad,
  ...programa,
  ...materialidad,
  ...rubros,
  ...destraba,
  ...visitas,
  ...fechas,
  ...sat,
  ...instruir,
  ...falta,
  ...revisar,
  ...pendientes,
  ...delPrograma,
  ...revision,
  ...cliente,
  ...alEquipo,
  ...correcciones,
  ...mejoras,
  ...tablero,
  ...avisosDelAsistente,
  ...tarjetas,
  ...ficha,
];
