// Las paradas de la corrida, en su orden de siempre.
import { conUnaAbierta } from './ejemplos.ts';
import type { Escena } from './escena.ts';
import { aDistancia } from './escenas/a_distancia.ts';
import { acceso } from './escenas/acceso.ts';
import { accesos } from './escenas/accesos.ts';
import { agenda } from './escenas/agenda.ts';
import { ahora } from './escenas/ahora.ts';
import { alAbrir } from './escenas/al_abrir.ts';
import { alta } from './escenas/alta.ts';
import { apariencia } from './escenas/apariencia.ts';
import { aparte } from './escenas/aparte.ts';
import { apiladas } from './escenas/apiladas.ts';
import { avisos } from './escenas/avisos.ts';
import { ayuda } from './escenas/ayuda.ts';
import { buscar } from './escenas/buscar.ts';
import { cadaQuien } from './escenas/cada_quien.ts';
import { calidad } from './escenas/calidad.ts';
import { calidadDespacho } from './escenas/calidad_despacho.ts';
import { cambiarCuenta } from './escenas/cambiar_cuenta.ts';
import { capacitacion } from './escenas/capacitacion.ts';
import { celular } from './escenas/celular.ts';
import { chat } from './escenas/chat.ts';
import { choca } from './escenas/choca.ts';
import { cierre } from './escenas/cierre.ts';
import { claude } from './escenas/claude.ts';
import { comentarios } from './escenas/comentarios.ts';
import { laCompu } from './escenas/compu.ts';
import { contexto } from './escenas/contexto.ts';
import { contraEquipo } from './escenas/contra_equipo.ts';
import { copia } from './escenas/copia.ts';
import { copiaDelSocio } from './escenas/copia_del_socio.ts';
import { copias } from './escenas/copias.ts';
import { correcciones } from './escenas/correcciones.ts';
import { cuadre } from './escenas/cuadre.ts';
import { cuenta } from './escenas/cuenta.ts';
import { deEquipo } from './escenas/de_equipo.ts';
import { delDespacho } from './escenas/del_despacho.ts';
import { despacho } from './escenas/despacho.ts';
import { dichoAntes } from './escenas/dicho_antes.ts';
import { ejemplo } from './escenas/ejemplo.ts';
import { enElCelular } from './escenas/en_el_celular.ts';
import { enEquipoDeTres } from './escenas/en_equipo.ts';
import { enLaCopia } from './escenas/en_la_copia.ts';
import { enRiesgo } from './escenas/en_riesgo.ts';
import { enVariosCelulares } from './escenas/en_varios_celulares.ts';
import { encargados } from './escenas/encargados.ts';
import { encargo } from './escenas/encargo.ts';
import { entrada } from './escenas/entrada.ts';
import { equipos } from './escenas/equipos.ts';
import { espera } from './escenas/espera.ts';
import { excelencia } from './escenas/excelencia.ts';
import { expediente } from './escenas/expediente.ts';
import { fallas } from './escenas/fallas.ts';
import { fechas } from './escenas/fechas.ts';
import { ficha } from './escenas/ficha.ts';
import { fila } from './escenas/fila.ts';
import { firmar } from './escenas/firmar.ts';
import { flecha } from './escenas/flecha.ts';
import { gasto } from './escenas/gasto.ts';
import { gente } from './escenas/gente.ts';
import { glosario } from './escenas/glosario.ts';
import { grupo } from './escenas/grupo.ts';
import { guia } from './escenas/guia.ts';
import { honorarios } from './escenas/honorarios.ts';
import { independencia } from './escenas/independencia.ts';
import { indicios } from './escenas/indicios.ts';
import { instalacion } from './escenas/instalacion.ts';
import { invitacion } from './escenas/invitacion.ts';
import { largo } from './escenas/largo.ts';
import { lateral } from './escenas/lateral.ts';
import { lecciones } from './escenas/lecciones.ts';
import { leyes } from './escenas/leyes.ts';
import { liga } from './escenas/liga.ts';
import { lasLigas } from './escenas/ligas.ts';
import { linux } from './escenas/linux.ts';
import { llegadas } from './escenas/llegadas.ts';
import { loTuyoEncargado, loTuyoSocio } from './escenas/lo_tuyo.ts';
import { lugar } from './escenas/lugar.ts';
import { marcha } from './escenas/marcha.ts';
import { mejorar } from './escenas/mejorar.ts';
import { navegar } from './escenas/navegar.ts';
import { notas } from './escenas/notas.ts';
import { ocupado } from './escenas/ocupado.ts';
import { panel } from './escenas/panel.ts';
import { papelesDeOtras } from './escenas/papeles_de_otras.ts';
import { lasPartes } from './escenas/partes.ts';
import { pegado } from './escenas/pegado.ts';
import { pendiente } from './escenas/pendiente.ts';
import { pendientes } from './escenas/pendientes.ts';
import { plantillas } from './escenas/plantillas.ts';
import { plegado } from './escenas/plegado.ts';
import { porCorregir } from './escenas/por_corregir.ts';
import { porFirmar } from './escenas/por_firmar.ts';
import { citasPorVerificar } from './escenas/por_verificar.ts';
import { portero } from './escenas/portero.ts';
import { preguntas } from './escenas/preguntas.ts';
import { programados } from './escenas/programados.ts';
import { propuestas } from './escenas/propuestas.ts';
import { puntaje } from './escenas/puntaje.ts';
import { red } from './escenas/red.ts';
import { reglas } from './escenas/reglas.ts';
import { renombrar } from './escenas/renombrar.ts';
import { elRespaldo } from './escenas/respaldo.ts';
import { responsables } from './escenas/responsables.ts';
import { respuestas } from './escenas/respuestas.ts';
import { revelaciones } from './escenas/revelaciones.ts';
import { revisar } from './escenas/revisar.ts';
import { rutina } from './escenas/rutina.ts';
import { saldos } from './escenas/saldos.ts';
import { salidas } from './escenas/salidas.ts';
import { sat } from './escenas/sat.ts';
import { semaforo } from './escenas/semaforo.ts';
import { semana } from './escenas/semana.ts';
import { socio } from './escenas/socio.ts';
import { tablero } from './escenas/tablero.ts';
import { tamano } from './escenas/tamano.ts';
import { tarjetas } from './escenas/tarjetas.ts';
import { teEspera } from './escenas/te_espera.ts';
import { teclado } from './escenas/teclado.ts';
import { toma } from './escenas/toma.ts';
import { tuEquipo } from './escenas/tu_equipo.ts';
import { turno } from './escenas/turno.ts';
import { tutor } from './escenas/tutor.ts';
import { unirse } from './escenas/unirse.ts';
import { version } from './escenas/version.ts';
import { alVolver } from './escenas/volver.ts';
import { enWindows } from './escenas/windows.ts';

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
  conUnaAbierta(toma),
  tablero,
  conUnaAbierta(correcciones),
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
  conUnaAbierta(calidad),
  conUnaAbierta(encargo),
  contexto,
  tamano,
  grupo,
  conUnaAbierta(lecciones),
  fechas,
  enRiesgo,
  conUnaAbierta(independencia),
  deEquipo,
  contraEquipo,
  conUnaAbierta(copia),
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
  conUnaAbierta(semana),
  conUnaAbierta(agenda),
  cuenta,
  lasPartes,
  copiaDelSocio,
  conUnaAbierta(celular),
  enElCelular,
  enVariosCelulares,
  conUnaAbierta(accesos),
  conUnaAbierta(encargados),
  gente,
  conUnaAbierta(equipos),
  honorarios,
  conUnaAbierta(capacitacion),
  conUnaAbierta(responsables),
  conUnaAbierta(reglas),
  conUnaAbierta(calidadDespacho),
  conUnaAbierta(expediente),
  claude,
  cambiarCuenta,
  red,
  acceso,
];
