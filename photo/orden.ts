// Las paradas de la corrida, en su orden de siempre.

import { agenda } from '../app/agenda/agenda/agenda.escena.ts';
import { enRiesgo } from '../app/agenda/fechas/en_riesgo.escena.ts';
import { fechas } from '../app/agenda/fechas/fechas.escena.ts';
import { avisos } from '../app/agenda/mientras/avisos.escena.ts';
import { semana } from '../app/agenda/semana/semana.escena.ts';
import { teEspera } from '../app/agenda/teespera/te_espera.escena.ts';
import { chat } from '../app/asistente/chat/chat.escena.ts';
import { flecha } from '../app/asistente/chat/flecha.escena.ts';
import { lugar } from '../app/asistente/chat/lugar.escena.ts';
import { ocupado } from '../app/asistente/chat/ocupado.escena.ts';
import { aparte } from '../app/asistente/sesiones/aparte.escena.ts';
import { turno } from '../app/asistente/sesiones/turno.escena.ts';
import { alVolver } from '../app/asistente/sesiones/volver.escena.ts';
import { copias } from '../app/auditorias/copias/copias.escena.ts';
import { ejemplo } from '../app/auditorias/ejemplo/ejemplo.escena.ts';
import { alta } from '../app/auditorias/lista/alta.escena.ts';
import { despacho } from '../app/auditorias/lista/despacho.escena.ts';
import { lateral } from '../app/auditorias/lista/lateral.escena.ts';
import { navegar } from '../app/auditorias/lista/navegar.escena.ts';
import { renombrar } from '../app/auditorias/lista/renombrar.escena.ts';
import { unirse } from '../app/auditorias/lista/unirse.escena.ts';
import { calidadDespacho } from '../app/calidad/despacho/calidad_despacho.escena.ts';
import { expediente } from '../app/calidad/expediente/expediente.escena.ts';
import { reglas } from '../app/calidad/reglas/reglas.escena.ts';
import { responsables } from '../app/calidad/responsables/responsables.escena.ts';
import { buscar } from '../app/cimientos/buscar/buscar.escena.ts';
import { glosario } from '../app/cimientos/glosario/glosario.escena.ts';
import { apariencia } from '../app/cimientos/marco/apariencia.escena.ts';
import { red } from '../app/cimientos/nube/red.escena.ts';
import { alAbrir } from '../app/cimientos/panel/al_abrir.escena.ts';
import { largo } from '../app/cimientos/panel/largo.escena.ts';
import { panel } from '../app/cimientos/panel/panel.escena.ts';
import { tarjetas } from '../app/cimientos/panel/tarjetas.escena.ts';
import { apiladas } from '../app/cimientos/piezas/apiladas.escena.ts';
import { pegado } from '../app/cimientos/piezas/pegado.escena.ts';
import { plegado } from '../app/cimientos/piezas/plegado.escena.ts';
import { teclado } from '../app/cimientos/piezas/teclado.escena.ts';
import { cambiarCuenta } from '../app/compu/claude/cambiar_cuenta.escena.ts';
import { claude } from '../app/compu/claude/claude.escena.ts';
import { entrada } from '../app/compu/entrada/entrada.escena.ts';
import { laCompu } from '../app/compu/faltas/compu.escena.ts';
import { instalacion } from '../app/compu/faltas/instalacion.escena.ts';
import { enWindows } from '../app/compu/faltas/windows.escena.ts';
import { guia } from '../app/compu/guia/guia.escena.ts';
import { loTuyoEncargado, loTuyoSocio } from '../app/compu/guia/lo_tuyo.escena.ts';
import { socio } from '../app/compu/guia/socio.escena.ts';
import { linux } from '../app/compu/linux/linux.escena.ts';
import { accesos } from '../app/despacho/accesos/accesos.escena.ts';
import { capacitacion } from '../app/despacho/capacitacion/capacitacion.escena.ts';
import { acceso } from '../app/despacho/cuenta/acceso.escena.ts';
import { cuenta } from '../app/despacho/cuenta/cuenta.escena.ts';
import { espera } from '../app/despacho/cuenta/espera.escena.ts';
import { lasPartes } from '../app/despacho/cuenta/partes.escena.ts';
import { encargados } from '../app/despacho/encargados/encargados.escena.ts';
import { equipos } from '../app/despacho/equipos/equipos.escena.ts';
import { gente } from '../app/despacho/gente/gente.escena.ts';
import { honorarios } from '../app/despacho/honorarios/honorarios.escena.ts';
import { invitacion } from '../app/despacho/invitacion/invitacion.escena.ts';
import { celular } from '../app/distancia/celular/celular.escena.ts';
import { enElCelular } from '../app/distancia/celular/en_el_celular.escena.ts';
import { enVariosCelulares } from '../app/distancia/celular/en_varios_celulares.escena.ts';
import { toma } from '../app/distancia/conteos/toma.escena.ts';
import { delDespacho } from '../app/distancia/copias/del_despacho.escena.ts';
import { aDistancia } from '../app/distancia/decisiones/a_distancia.escena.ts';
import { copiaDelSocio } from '../app/distancia/interruptores/copia_del_socio.escena.ts';
import { copia } from '../app/distancia/mirar/copia.escena.ts';
import { enLaCopia } from '../app/distancia/mirar/en_la_copia.escena.ts';
import { liga } from '../app/dudas/cliente/liga.escena.ts';
import { choca } from '../app/dudas/correcciones/choca.escena.ts';
import { correcciones } from '../app/dudas/correcciones/correcciones.escena.ts';
import { notas } from '../app/dudas/notas/notas.escena.ts';
import { indicios } from '../app/dudas/pendientes/indicios.escena.ts';
import { pendiente } from '../app/dudas/pendientes/pendiente.escena.ts';
import { pendientes } from '../app/dudas/pendientes/pendientes.escena.ts';
import { portero } from '../app/dudas/pendientes/portero.escena.ts';
import { respuestas } from '../app/dudas/respuestas/respuestas.escena.ts';
import { ficha } from '../app/dudas/tarjetas/ficha.escena.ts';
import { preguntas } from '../app/dudas/tarjetas/preguntas.escena.ts';
import { propuestas } from '../app/dudas/tarjetas/propuestas.escena.ts';
import { contraEquipo } from '../app/equipo/comparacion/contra_equipo.escena.ts';
import { deEquipo } from '../app/equipo/entre_compus/de_equipo.escena.ts';
import { papelesDeOtras } from '../app/equipo/entre_compus/papeles_de_otras.escena.ts';
import { enEquipoDeTres } from '../app/equipo/reparto/en_equipo.escena.ts';
import { tuEquipo } from '../app/equipo/reparto/tu_equipo.escena.ts';
import { rutina } from '../app/fila/rutina/rutina.escena.ts';
import { tablero } from '../app/fila/tablero/tablero.escena.ts';
import { ahora } from '../app/fila/turnos/ahora.escena.ts';
import { fila } from '../app/fila/turnos/fila.escena.ts';
import { gasto } from '../app/fila/turnos/gasto.escena.ts';
import { programados } from '../app/fila/turnos/programados.escena.ts';
import { firmar } from '../app/firma/antes/firmar.escena.ts';
import { porFirmar } from '../app/firma/antes/por_firmar.escena.ts';
import { calidad } from '../app/firma/calidad/calidad.escena.ts';
import { encargo } from '../app/firma/calidad/encargo.escena.ts';
import { cierre } from '../app/firma/cierre/cierre.escena.ts';
import { contexto } from '../app/firma/contexto/contexto.escena.ts';
import { tamano } from '../app/firma/contexto/tamano.escena.ts';
import { cuadre } from '../app/firma/cuadre/cuadre.escena.ts';
import { puntaje } from '../app/firma/evidencia/puntaje.escena.ts';
import { saldos } from '../app/firma/evidencia/saldos.escena.ts';
import { semaforo } from '../app/firma/evidencia/semaforo.escena.ts';
import { excelencia } from '../app/firma/excelencia/excelencia.escena.ts';
import { grupo } from '../app/firma/grupo/grupo.escena.ts';
import { independencia } from '../app/firma/independencia/independencia.escena.ts';
import { lecciones } from '../app/firma/lecciones/lecciones.escena.ts';
import { marcha } from '../app/firma/marcha/marcha.escena.ts';
import { revelaciones } from '../app/firma/revelaciones/revelaciones.escena.ts';
import { leyes } from '../app/fuentes/leyes/leyes.escena.ts';
import { citasPorVerificar } from '../app/fuentes/leyes/por_verificar.escena.ts';
import { dichoAntes } from '../app/fuentes/ligas/dicho_antes.escena.ts';
import { lasLigas } from '../app/fuentes/ligas/ligas.escena.ts';
import { plantillas } from '../app/fuentes/plantillas/plantillas.escena.ts';
import { sat } from '../app/fuentes/sat/sat.escena.ts';
import { llegadas } from '../app/papeles/lista/llegadas.escena.ts';
import { porCorregir } from '../app/papeles/lista/por_corregir.escena.ts';
import { salidas } from '../app/papeles/lista/salidas.escena.ts';
import { mejorar } from '../app/papeles/mejoras/mejorar.escena.ts';
import { cadaQuien } from '../app/papeles/revision/cada_quien.escena.ts';
import { revisar } from '../app/papeles/revision/revisar.escena.ts';
import { tutor } from '../app/papeles/tutor/tutor.escena.ts';
import { version } from '../app/soporte/actualizar/version.escena.ts';
import { ayuda } from '../app/soporte/ayuda/ayuda.escena.ts';
import { comentarios } from '../app/soporte/comentarios/comentarios.escena.ts';
import { fallas } from '../app/soporte/fallas/fallas.escena.ts';
import { elRespaldo } from '../app/soporte/respaldos/respaldo.escena.ts';
import type { Escena } from './escena.ts';

export const ORDEN: readonly Escena[] = [
  entrada,
  guia,
  invitacion,
  socio,
  loTuyoSocio,
  loTuyoEncargado,
  lateral,
  navegar,
  laCompu,
  instalacion,
  linux,
  enWindows,
  alta,
  unirse,
  despacho,
  renombrar,
  ejemplo,
  alAbrir,
  teEspera,
  tarjetas,
  salidas,
  llegadas,
  panel,
  pendientes,
  teclado,
  pendiente,
  apiladas,
  ficha,
  choca,
  espera,
  porCorregir,
  plegado,
  pegado,
  largo,
  revisar,
  tutor,
  mejorar,
  dichoAntes,
  ahora,
  programados,
  gasto,
  fila,
  rutina,
  enEquipoDeTres,
  elRespaldo,
  fallas,
  version,
  comentarios,
  copias,
  ayuda,
  avisos,
  lasLigas,
  sat,
  toma,
  tablero,
  correcciones,
  firmar,
  revelaciones,
  marcha,
  cuadre,
  cierre,
  porFirmar,
  saldos,
  excelencia,
  semaforo,
  puntaje,
  calidad,
  encargo,
  contexto,
  tamano,
  grupo,
  lecciones,
  fechas,
  enRiesgo,
  independencia,
  deEquipo,
  contraEquipo,
  copia,
  enLaCopia,
  tuEquipo,
  papelesDeOtras,
  cadaQuien,
  aDistancia,
  alVolver,
  turno,
  aparte,
  ocupado,
  apariencia,
  buscar,
  glosario,
  chat,
  flecha,
  notas,
  preguntas,
  propuestas,
  respuestas,
  citasPorVerificar,
  portero,
  liga,
  indicios,
  plantillas,
  lugar,
  leyes,
  delDespacho,
  semana,
  agenda,
  cuenta,
  lasPartes,
  copiaDelSocio,
  celular,
  enElCelular,
  enVariosCelulares,
  accesos,
  encargados,
  gente,
  equipos,
  honorarios,
  capacitacion,
  responsables,
  reglas,
  calidadDespacho,
  expediente,
  claude,
  cambiarCuenta,
  red,
  acceso,
];
