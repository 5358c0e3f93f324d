// Quién pinta cada parte del panel, en el orden en que se ve. Un tema nuevo suma aquí sus pintores.
import { pintores as ahora } from '../../agenda/ahora/renderer/tarjeta.ts';
import { pintores as fechas } from '../../agenda/fechas/renderer/calendario.ts';
import { pintores as mientras } from '../../agenda/mientras/renderer/tarjeta.ts';
import { pintores as teEspera } from '../../agenda/teespera/renderer/teespera.ts';
import { pintores as materialidad } from '../../agenda/visitas/renderer/materialidad.ts';
import { pintores as visitas } from '../../agenda/visitas/renderer/seccion.ts';
import { pintores as copias } from '../../auditorias/copias/renderer/iniciar.ts';
import { pintores as permisos } from '../../auditorias/copias/renderer/permisos.ts';
import { pintores as ejemplo } from '../../auditorias/ejemplo/renderer/letrero.ts';
import { pintores as deAntes } from '../../auditorias/lista/renderer/de_antes.ts';
import { pintores as fuera } from '../../auditorias/lista/renderer/fuera.ts';
import { pintores as nombre } from '../../auditorias/lista/renderer/renombrar.ts';
import { pintores as avance } from '../../cimientos/panel/renderer/avance.ts';
import type { Pintor } from '../../cimientos/panel/renderer/visor.ts';
import { pintores as conteos } from '../../distancia/conteos/renderer/seccion.ts';
import { pintores as aDistancia } from '../../distancia/decisiones/renderer/rastro.ts';
import { pintores as detenidos } from '../../dudas/al_equipo/renderer/detenidos.ts';
import { pintores as alEquipo } from '../../dudas/al_equipo/renderer/seccion.ts';
import { pintores as correo } from '../../dudas/cliente/renderer/aviso.ts';
import { pintores as cliente } from '../../dudas/cliente/renderer/seccion.ts';
import { pintores as avisosDelAsistente } from '../../dudas/correcciones/renderer/avisos.ts';
import { pintores as correcciones } from '../../dudas/correcciones/renderer/seccion.ts';
import { pintores as delPrograma } from '../../dudas/pendientes/renderer/del_programa.ts';
import { pintores as pendientes } from '../../dudas/pendientes/renderer/seccion.ts';
import { pintores as tarjetas } from '../../dudas/tarjetas/renderer/chat.ts';
import { pintores as ficha } from '../../dudas/tarjetas/renderer/ficha.ts';
import { pintores as contraEquipo } from '../../equipo/comparacion/renderer/seccion.ts';
import { pintores as deEquipo } from '../../equipo/entre_compus/renderer/seccion.ts';
import { pintores as reparto } from '../../equipo/reparto/renderer/avisos.ts';
import { pintores as capacidad } from '../../fila/capacidad/renderer/parte.ts';
import { pintores as loQueLleva } from '../../fila/preparacion/renderer/preparacion.ts';
import { pintores as preparar } from '../../fila/preparacion/renderer/tarjeta.ts';
import { pintores as rutina } from '../../fila/rutina/renderer/panel.ts';
import { pintores as tablero } from '../../fila/tablero/renderer/seccion.ts';
import { pintores as memoria } from '../../fila/turnos/renderer/memoria.ts';
import { pintores as firmar } from '../../firma/antes/renderer/seccion.ts';
import { pintores as calidad } from '../../firma/calidad/renderer/seccion.ts';
import { pintores as contexto } from '../../firma/contexto/renderer/seccion.ts';
import { pintores as grupo } from '../../firma/grupo/renderer/grupo.ts';
import { pintores as lecciones } from '../../firma/lecciones/renderer/lecciones.ts';
import { pintores as cartaAnterior } from '../../firma/observaciones/renderer/carta.ts';
import { pintores as ligas } from '../../fuentes/ligas/renderer/aviso.ts';
import { pintores as sat } from '../../fuentes/sat/renderer/seccion.ts';
import { pintores as calificacion } from '../../papeles/calificacion/renderer/sola.ts';
import { pintores as cambio } from '../../papeles/lista/renderer/cambio.ts';
import { pintores as destraba } from '../../papeles/lista/renderer/destraba.ts';
import { pintores as falta } from '../../papeles/lista/renderer/falta.ts';
import { pintores as instruir } from '../../papeles/lista/renderer/instruir.ts';
import { pintores as programa } from '../../papeles/lista/renderer/programa.ts';
import { pintores as revisar } from '../../papeles/lista/renderer/revisar.ts';
import { pintores as rubros } from '../../papeles/lista/renderer/rubros.ts';
import { pintores as mejoras } from '../../papeles/mejoras/renderer/seccion.ts';
import { pintores as revision } from '../../papeles/revision/renderer/hoja.ts';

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
  ...deAntes,
  ...fuera,
  ...ligas,
  ...memoria,
  ...loQueLleva,
  ...preparar,
  ...avance,
  ...ahora,
  ...capacidad,
  ...reparto,
  ...programa,
  ...materialidad,
  ...contraEquipo,
  ...rubros,
  ...destraba,
  ...visitas,
  ...conteos,
  ...contexto,
  ...grupo,
  ...fechas,
  ...lecciones,
  ...sat,
  ...instruir,
  ...falta,
  ...cambio,
  ...revisar,
  ...deEquipo,
  ...pendientes,
  ...delPrograma,
  ...revision,
  ...correo,
  ...cliente,
  ...alEquipo,
  ...detenidos,
  ...aDistancia,
  ...firmar,
  ...calidad,
  ...cartaAnterior,
  ...correcciones,
  ...mejoras,
  ...tablero,
  ...avisosDelAsistente,
  ...tarjetas,
  ...ficha,
];
