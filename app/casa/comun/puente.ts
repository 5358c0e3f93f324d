// Todo lo que cruza entre la página y el proceso principal, tema por tema.

import { agenda } from '../../agenda/agenda/comun/puente.ts';
import { fechas } from '../../agenda/fechas/comun/puente.ts';
import { mientras } from '../../agenda/mientras/comun/puente.ts';
import { semana } from '../../agenda/semana/comun/puente.ts';
import { visitas } from '../../agenda/visitas/comun/puente.ts';
import { chat } from '../../asistente/chat/comun/puente.ts';
import { sesiones } from '../../asistente/sesiones/comun/puente.ts';
import { adjuntos } from '../../asistente/sesiones/comun/puente_adjuntos.ts';
import { copias } from '../../auditorias/copias/comun/puente.ts';
import { ejemplo } from '../../auditorias/ejemplo/comun/puente.ts';
import { auditorias, deAntes, despacho, equipo } from '../../auditorias/lista/comun/puente.ts';
import { calidad } from '../../calidad/despacho/comun/puente.ts';
import { expediente } from '../../calidad/expediente/comun/puente.ts';
import { reglas } from '../../calidad/reglas/comun/puente.ts';
import { responsables } from '../../calidad/responsables/comun/puente.ts';
import { marco } from '../../cimientos/marco/comun/puente.ts';
import { nube } from '../../cimientos/nube/comun/puente.ts';
import { nucleo } from '../../cimientos/nucleo/comun/puente.ts';
import { onedrive } from '../../cimientos/onedrive/comun/puente.ts';
import { panel } from '../../cimientos/panel/comun/puente.ts';
import { rutas } from '../../cimientos/rutas/comun/puente.ts';
import { claude, claudeCode } from '../../compu/claude/comun/puente.ts';
import { disco } from '../../compu/disco/comun/puente.ts';
import { entrada } from '../../compu/entrada/comun/puente.ts';
import { antivirus, compu } from '../../compu/faltas/comun/puente.ts';
import { guia } from '../../compu/guia/comun/puente.ts';
import { linux } from '../../compu/linux/comun/puente.ts';
import { paquetes } from '../../compu/paquetes/comun/puente.ts';
import { accesos } from '../../despacho/accesos/comun/puente.ts';
import { capacitacion } from '../../despacho/capacitacion/comun/puente.ts';
import { encargados } from '../../despacho/encargados/comun/puente.ts';
import { equipos } from '../../despacho/equipos/comun/puente.ts';
import { gente } from '../../despacho/gente/comun/puente.ts';
import { honorarios } from '../../despacho/honorarios/comun/puente.ts';
import { invitacion } from '../../despacho/invitacion/comun/puente.ts';
import { tiempo } from '../../despacho/tiempo/comun/puente.ts';
import { celular } from '../../distancia/celular/comun/puente.ts';
import { conteos } from '../../distancia/conteos/comun/puente.ts';
import { copiasDelDespacho } from '../../distancia/copias/comun/puente.ts';
import { decisiones } from '../../distancia/decisiones/comun/puente.ts';
import { interruptores } from '../../distancia/interruptores/comun/puente.ts';
import { mirar } from '../../distancia/mirar/comun/puente.ts';
import { alEquipo } from '../../dudas/al_equipo/comun/puente.ts';
import { cliente } from '../../dudas/cliente/comun/puente.ts';
import { correcciones } from '../../dudas/correcciones/comun/puente.ts';
import { notas } from '../../dudas/notas/comun/puente.ts';
import { pendientes } from '../../dudas/pendientes/comun/puente.ts';
import { aclaraciones } from '../../dudas/platicas/comun/puente_aclaraciones.ts';
import { respuestas } from '../../dudas/respuestas/comun/puente.ts';
import { tarjetas } from '../../dudas/tarjetas/comun/puente.ts';
import { comparacion } from '../../equipo/comparacion/comun/puente.ts';
import { entreCompus } from '../../equipo/entre_compus/comun/puente.ts';
import { reparto } from '../../equipo/reparto/comun/puente.ts';
import { capacidad } from '../../fila/capacidad/comun/puente.ts';
import { preparacion } from '../../fila/preparacion/comun/puente.ts';
import { rutina } from '../../fila/rutina/comun/puente.ts';
import { fila } from '../../fila/turnos/comun/puente.ts';
import { borradores } from '../../firma/borradores/comun/puente.ts';
import { calidadDelEncargo } from '../../firma/calidad/comun/puente.ts';
import { cierre } from '../../firma/cierre/comun/puente.ts';
import { cobertura } from '../../firma/cobertura/comun/puente.ts';
import { contexto } from '../../firma/contexto/comun/puente.ts';
import { cuadre } from '../../firma/cuadre/comun/puente.ts';
import { evidencia } from '../../firma/evidencia/comun/puente.ts';
import { excelencia } from '../../firma/excelencia/comun/puente.ts';
import { independencia } from '../../firma/independencia/comun/puente.ts';
import { lecciones } from '../../firma/lecciones/comun/puente.ts';
import { litigios } from '../../firma/litigios/comun/puente.ts';
import { observaciones } from '../../firma/observaciones/comun/puente.ts';
import { delSocio } from '../../firma/piezas/comun/puente.ts';
import { leyes } from '../../fuentes/leyes/comun/puente.ts';
import { ligas } from '../../fuentes/ligas/comun/puente.ts';
import { sat } from '../../fuentes/sat/comun/puente.ts';
import { calificacion } from '../../papeles/calificacion/comun/puente.ts';
import { papeles } from '../../papeles/lista/comun/puente.ts';
import { mejoras } from '../../papeles/mejoras/comun/puente.ts';
import { revision } from '../../papeles/revision/comun/puente.ts';
import { tutor } from '../../papeles/tutor/comun/puente.ts';
import { actualizar } from '../../soporte/actualizar/comun/puente.ts';
import { ayuda } from '../../soporte/ayuda/comun/puente.ts';
import { comentarios } from '../../soporte/comentarios/comun/puente.ts';
import { diagnostico } from '../../soporte/diagnostico/comun/puente.ts';
import { fallas } from '../../soporte/fallas/comun/puente.ts';
import { respaldos } from '../../soporte/respaldos/comun/puente.ts';

export const PUENTE = {
  ...accesos,
  ...actualizar,
  ...alEquipo,
  ...antivirus,
  ...auditorias,
  ...ayuda,
  ...borradores,
  ...calidad,
  ...calidadDelEncargo,
  ...calificacion,
  ...deAntes,
  ...despacho,
  ...equipo,
  ...equipos,
  ...onedrive,
  ...capacidad,
  ...capacitacion,
  ...chat,
  ...claude,
  ...claudeCode,
  ...cliente,
  ...comentarios,
  ...comparacion,
  ...compu,
  ...conteos,
  ...contexto,
  ...copias,
  ...copiasDelDespacho,
  ...correcciones,
  ...cuadre,
  ...celular,
  ...interruptores,
  ...decisiones,
  ...delSocio,
  ...diagnostico,
  ...disco,
  ...ejemplo,
  ...encargados,
  ...entrada,
  ...entreCompus,
  ...cierre,
  ...cobertura,
  ...evidencia,
  ...excelencia,
  ...expediente,
  ...agenda,
  ...fechas,
  ...fila,
  ...gente,
  ...guia,
  ...invitacion,
  ...honorarios,
  ...independencia,
  ...lecciones,
  ...leyes,
  ...litigios,
  ...ligas,
  ...linux,
  ...marco,
  ...mejoras,
  ...mientras,
  ...mirar,
  ...notas,
  ...nube,
  ...nucleo,
  ...observaciones,
  ...panel,
  ...papeles,
  ...paquetes,
  ...pendientes,
  ...reparto,
  ...reglas,
  ...responsables,
  ...respuestas,
  ...revision,
  ...rutas,
  ...preparacion,
  ...rutina,
  ...sat,
  ...semana,
  ...sesiones,
  ...aclaraciones,
  ...adjuntos,
  ...tarjetas,
  ...tiempo,
  ...tutor,
  ...fallas,
  ...respaldos,
  ...visitas,
};
