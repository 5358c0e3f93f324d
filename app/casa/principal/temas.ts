// Los temas de la aplicación, del que más usa a los demás al que menos. Uno nuevo es un renglón aquí: en
// su `tema.ts` dice qué necesita de los otros y qué da. Al salir se apagan en este orden.
import { agenda } from '../../agenda/agenda/principal/tema.ts';
import { fechas } from '../../agenda/fechas/principal/tema.ts';
import { mientras } from '../../agenda/mientras/principal/tema.ts';
import { semana } from '../../agenda/semana/principal/tema.ts';
import { visitas } from '../../agenda/visitas/principal/tema.ts';
import { chat } from '../../asistente/chat/principal/tema.ts';
import { sesiones } from '../../asistente/sesiones/principal/tema.ts';
import { copias } from '../../auditorias/copias/principal/tema.ts';
import { ejemplo } from '../../auditorias/ejemplo/principal/tema.ts';
import { auditorias } from '../../auditorias/lista/principal/tema.ts';
import { calidad } from '../../calidad/despacho/principal/tema.ts';
import { expediente } from '../../calidad/expediente/principal/tema.ts';
import { reglas } from '../../calidad/reglas/principal/tema.ts';
import { responsables } from '../../calidad/responsables/principal/tema.ts';
import { carpetas } from '../../cimientos/carpetas/principal/tema.ts';
import { glosario } from '../../cimientos/glosario/principal/tema.ts';
import { linux } from '../../cimientos/linux/principal/tema.ts';
import { letra } from '../../cimientos/marco/principal/tema.ts';
import { nube } from '../../cimientos/nube/principal/tema.ts';
import { onedrive } from '../../cimientos/onedrive/principal/tema.ts';
import { panel } from '../../cimientos/panel/principal/tema.ts';
import { rutas } from '../../cimientos/rutas/principal/tema.ts';
import { sellos } from '../../cimientos/sellos/principal/tema.ts';
import { claude } from '../../compu/claude/principal/tema.ts';
import { disco } from '../../compu/disco/principal/tema.ts';
import { entrada } from '../../compu/entrada/principal/tema.ts';
import { compu } from '../../compu/faltas/principal/tema.ts';
import { guia } from '../../compu/guia/principal/tema.ts';
import { linuxPorPreparar } from '../../compu/linux/principal/tema.ts';
import { paquetes } from '../../compu/paquetes/principal/tema.ts';
import { accesos } from '../../despacho/accesos/principal/tema.ts';
import { capacitacion } from '../../despacho/capacitacion/principal/tema.ts';
import { cuenta } from '../../despacho/cuenta/principal/tema.ts';
import { encargados } from '../../despacho/encargados/principal/tema.ts';
import { equipos } from '../../despacho/equipos/principal/tema.ts';
import { gente } from '../../despacho/gente/principal/tema.ts';
import { honorarios } from '../../despacho/honorarios/principal/tema.ts';
import { invitacion } from '../../despacho/invitacion/principal/tema.ts';
import { tiempo } from '../../despacho/tiempo/principal/tema.ts';
import { celular } from '../../distancia/celular/principal/tema.ts';
import { conteos } from '../../distancia/conteos/principal/tema.ts';
import { copiasDelDespacho } from '../../distancia/copias/principal/tema.ts';
import { decisiones } from '../../distancia/decisiones/principal/tema.ts';
import { interruptores } from '../../distancia/interruptores/principal/tema.ts';
import { mirar } from '../../distancia/mirar/principal/tema.ts';
import { alEquipo } from '../../dudas/al_equipo/principal/tema.ts';
import { cliente } from '../../dudas/cliente/principal/tema.ts';
import { correcciones } from '../../dudas/correcciones/principal/tema.ts';
import { notas } from '../../dudas/notas/principal/tema.ts';
import { pendientes } from '../../dudas/pendientes/principal/tema.ts';
import { platicas } from '../../dudas/platicas/principal/tema.ts';
import { respuestas } from '../../dudas/respuestas/principal/tema.ts';
import { tarjetas } from '../../dudas/tarjetas/principal/tema.ts';
import { comparacion } from '../../equipo/comparacion/principal/tema.ts';
import { entreCompus } from '../../equipo/entre_compus/principal/tema.ts';
import { reparto } from '../../equipo/reparto/principal/tema.ts';
import { capacidad } from '../../fila/capacidad/principal/tema.ts';
import { preparacion } from '../../fila/preparacion/principal/tema.ts';
import { rutina } from '../../fila/rutina/principal/tema.ts';
import { fila } from '../../fila/turnos/principal/tema.ts';
import { firma } from '../../firma/antes/principal/tema.ts';
import { borradores } from '../../firma/borradores/principal/tema.ts';
import { calidadDelEncargo } from '../../firma/calidad/principal/tema.ts';
import { cierre } from '../../firma/cierre/principal/tema.ts';
import { cobertura } from '../../firma/cobertura/principal/tema.ts';
import { contexto } from '../../firma/contexto/principal/tema.ts';
import { cuadre } from '../../firma/cuadre/principal/tema.ts';
import { evidencia } from '../../firma/evidencia/principal/tema.ts';
import { excelencia } from '../../firma/excelencia/principal/tema.ts';
import { independencia } from '../../firma/independencia/principal/tema.ts';
import { lecciones } from '../../firma/lecciones/principal/tema.ts';
import { litigios } from '../../firma/litigios/principal/tema.ts';
import { observaciones } from '../../firma/observaciones/principal/tema.ts';
import { delSocio } from '../../firma/piezas/principal/tema.ts';
import { leyes } from '../../fuentes/leyes/principal/tema.ts';
import { ligas } from '../../fuentes/ligas/principal/tema.ts';
import { plantillas } from '../../fuentes/plantillas/principal/tema.ts';
import { sat } from '../../fuentes/sat/principal/tema.ts';
import { calificacion } from '../../papeles/calificacion/principal/tema.ts';
import { papeles } from '../../papeles/lista/principal/tema.ts';
import { mejoras } from '../../papeles/mejoras/principal/tema.ts';
import { revision } from '../../papeles/revision/principal/tema.ts';
import { tutor } from '../../papeles/tutor/principal/tema.ts';
import { actualizar } from '../../soporte/actualizar/principal/tema.ts';
import { ayuda } from '../../soporte/ayuda/principal/tema.ts';
import { comentarios } from '../../soporte/comentarios/principal/tema.ts';
import { diagnostico } from '../../soporte/diagnostico/principal/tema.ts';
import { fallas } from '../../soporte/fallas/principal/tema.ts';
import { limpiezas } from '../../soporte/limpiezas/principal/tema.ts';
import { respaldos } from '../../soporte/respaldos/principal/tema.ts';

export const TEMAS = {
  actualizar,
  comentarios,
  diagnostico,
  fallas,
  limpiezas,
  respaldos,
  ayuda,
  copiasDelDespacho,
  mirar,
  decisiones,
  conteos,
  celular,
  interruptores,
  calidad,
  expediente,
  reglas,
  responsables,
  firma,
  delSocio,
  calidadDelEncargo,
  independencia,
  cobertura,
  cuadre,
  cierre,
  litigios,
  evidencia,
  excelencia,
  observaciones,
  lecciones,
  contexto,
  borradores,
  papeles,
  revision,
  mejoras,
  calificacion,
  tutor,
  pendientes,
  tarjetas,
  correcciones,
  cliente,
  respuestas,
  alEquipo,
  notas,
  platicas,
  leyes,
  sat,
  ligas,
  plantillas,
  comparacion,
  entreCompus,
  reparto,
  compu,
  linuxPorPreparar,
  paquetes,
  disco,
  claude,
  entrada,
  guia,
  cuenta,
  gente,
  invitacion,
  tiempo,
  encargados,
  equipos,
  honorarios,
  capacitacion,
  accesos,
  auditorias,
  copias,
  ejemplo,
  agenda,
  semana,
  fechas,
  visitas,
  mientras,
  fila,
  rutina,
  capacidad,
  preparacion,
  chat,
  sesiones,
  panel,
  sellos,
  nube,
  onedrive,
  letra,
  glosario,
  carpetas,
  linux,
  rutas,
};
