// Lo que la aplicación usa de la página cuando se fotografía y se revisa a sí misma.

import { refrescarAgenda, revisarDiaDeLaAgenda } from '../../agenda/agenda/renderer/agenda.ts';
import { abrirHojaAhora, pintarAhora } from '../../agenda/ahora/renderer/tarjeta.ts';
import { refrescarSemana } from '../../agenda/semana/renderer/semana.ts';
import { agrandarChat, mostrarChat } from '../../asistente/chat/renderer/columna/columna.ts';
import { agregar } from '../../asistente/chat/renderer/mensajes/burbujas.ts';
import { subirHastaArriba } from '../../asistente/chat/renderer/mensajes/lugar.ts';
import { respuesta } from '../../asistente/chat/renderer/mensajes/respuesta.ts';
import { probarChat } from '../../asistente/chat/renderer/platica/abrir.ts';
import { reiniciarChat, restaurar } from '../../asistente/chat/renderer/platica/restaurar.ts';
import { alEventoChat } from '../../asistente/chat/renderer/turno/eventos.ts';
import { turnosTerminados } from '../../asistente/chat/renderer/turno/fin.ts';
import { habilitar } from '../../asistente/chat/renderer/turno/turno.ts';
import { avanzoFondo, cambioFondo } from '../../auditorias/copias/renderer/iniciar.ts';
import { preparar } from '../../auditorias/copias/renderer/preparar.ts';
import { formulario as formularioDelAlta } from '../../auditorias/lista/renderer/alta/estado.ts';
import { alPaso } from '../../auditorias/lista/renderer/alta/guardar.ts';
import { abrirAltaCon } from '../../auditorias/lista/renderer/alta/iniciar.ts';
import { pintarAlta } from '../../auditorias/lista/renderer/alta/pintar.ts';
import { elegirAuditoria } from '../../auditorias/lista/renderer/cambio.ts';
import { pintarAuditorias } from '../../auditorias/lista/renderer/lista.ts';
import { avisarCambio } from '../../auditorias/lista/renderer/renombrar.ts';
import { abiertos as calidadAbiertos } from '../../calidad/despacho/renderer/marco.ts';
import { abrirBuscar } from '../../cimientos/buscar/renderer/hoja.ts';
import { abrirGlosario, pintarGlosario } from '../../cimientos/glosario/renderer/hoja.ts';
import { pintarApariencia } from '../../cimientos/marco/renderer/apariencia.ts';
import {
  ajustesCielo,
  cieloPiezas,
  guardarCielo,
  ponerHora,
} from '../../cimientos/marco/renderer/cielo.ts';
import { mostrarLateral } from '../../cimientos/marco/renderer/lateral.ts';
import { pintarLetra } from '../../cimientos/marco/renderer/letra.ts';
import { probarRed } from '../../cimientos/marco/renderer/red.ts';
import { mostrar, vistaActual } from '../../cimientos/marco/renderer/vistas.ts';
import { dejarDespacho, pintarVisor, verDespacho } from '../../cimientos/panel/renderer/visor.ts';
import { cerrarTodo, cortarParrafos } from '../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { siDeLaPregunta } from '../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import * as EsperaViva from '../../cimientos/piezas/renderer/senales/esperas.ts';
import { cortarHojas } from '../../cimientos/texto/renderer/hojas.ts';
import { arreglar } from '../../cimientos/texto/renderer/vigilar.ts';
import {
  dejarDeEsperarEntrada,
  esperarEntrada,
  preguntarPorOtroAparato,
} from '../../compu/claude/renderer/entrar.ts';
import { revisarAvisoDatos } from '../../compu/claude/renderer/privacidad.ts';
import { mostrarClaudeCode } from '../../compu/claude/renderer/version.ts';
import { mostrarCompu } from '../../compu/faltas/renderer/vista.ts';
import { ponerGuia } from '../../compu/guia/renderer/estado.ts';
import { leerLinux } from '../../compu/linux/renderer/iniciar.ts';
import { pintarLinux } from '../../compu/linux/renderer/vista.ts';
import { pintarPaquetes } from '../../compu/paquetes/renderer/iniciar.ts';
import { pintarCapacitacion } from '../../despacho/capacitacion/renderer/parte.ts';
import { pintarSinAcceso } from '../../despacho/cuenta/renderer/acceso.ts';
import { revisarEsperaCuenta } from '../../despacho/cuenta/renderer/espera.ts';
import { abrirCuenta, abrirCuentaEn, pintarCuenta } from '../../despacho/cuenta/renderer/hoja.ts';
import { pintarHonorarios } from '../../despacho/honorarios/renderer/parte.ts';
import {
  abrirDespacho,
  abrirVistaDe,
  pintarTiempoDespacho,
  salirDelDespacho,
  vueltaDelDespachoQuieto,
} from '../../distancia/copias/renderer/abrir.ts';
import { pintarDespacho } from '../../distancia/copias/renderer/pintar.ts';
import { revisarDelDespacho } from '../../distancia/copias/renderer/quien_lo_ve.ts';
import {
  refrescarDecisiones,
  vueltaDeLasDecisiones,
} from '../../distancia/decisiones/renderer/mias.ts';
import { abrirAprobarDistancia } from '../../distancia/decisiones/renderer/revisar.ts';
import { hojaCopiaVista, ponerHojaVista } from '../../distancia/mirar/renderer/abrir_copia.ts';
import { ponerPedidos } from '../../distancia/mirar/renderer/pedidos.ts';
import { leerNota } from '../../dudas/notas/renderer/hoja.ts';
import { escuchar as escucharPlatica } from '../../dudas/platicas/renderer/eventos.ts';
import { platicar } from '../../dudas/platicas/renderer/platicar.ts';
import { abrirEquipo } from '../../equipo/reparto/renderer/hoja.ts';
import { avisarRutina, correrRutina } from '../../fila/rutina/renderer/avisos.ts';
import { abrirPanelRutina, pintarRutina } from '../../fila/rutina/renderer/panel.ts';
import { preguntarEnergia } from '../../fila/turnos/renderer/energia.ts';
import { pintarLimites, plegarLimites } from '../../fila/turnos/renderer/limites.ts';
import { mostrarCompuChica } from '../../fila/turnos/renderer/memoria.ts';
import { pintarFirmar } from '../../firma/antes/renderer/seccion.ts';
import { pintarBorradores } from '../../firma/borradores/renderer/bloque.ts';
import { pintarContexto } from '../../firma/contexto/renderer/seccion.ts';
import { acomodarRielesTamano } from '../../firma/contexto/renderer/tamano.ts';
import { pintarCuadre } from '../../firma/cuadre/renderer/bloque.ts';
import { pintarGrupo } from '../../firma/grupo/renderer/grupo.ts';
import { pintarLecciones } from '../../firma/lecciones/renderer/lecciones.ts';
import { pintarCarta } from '../../firma/observaciones/renderer/carta.ts';
import * as VaremoVoz from '../../firma/voz/renderer/voz.ts';
import { botonNorma } from '../../fuentes/leyes/renderer/citas.ts';
import { abrirLeyes, pintarLeyes, probarLeyes } from '../../fuentes/leyes/renderer/hoja.ts';
import {
  pintarOpcionesLeyes,
  primera as primeraLeyes,
} from '../../fuentes/leyes/renderer/vista.ts';
import { acaboLaConexion } from '../../fuentes/ligas/renderer/conectar.ts';
import { tomar as tomarSat } from '../../fuentes/sat/renderer/estado.ts';
import { pintarAjusteTutor } from '../../papeles/tutor/renderer/ajuste.ts';
import { pintarVersion } from '../../soporte/actualizar/renderer/estado.ts';
import { abrirLoNuevo } from '../../soporte/actualizar/renderer/lo_nuevo.ts';
import { mostrarQueCambio } from '../../soporte/actualizar/renderer/que_cambio.ts';
import { notaCaptura } from '../../soporte/comentarios/renderer/captura.ts';
import { abrirComentario, cerrarComentario } from '../../soporte/comentarios/renderer/hoja.ts';
import { noFunciono } from '../../soporte/comentarios/renderer/no_funciono/reportar.ts';
import { describirPantalla } from '../../soporte/comentarios/renderer/pantalla.ts';
import { zonasDeTexto } from '../../soporte/comentarios/renderer/zonas.ts';
import { anotarFolio } from '../../soporte/diagnostico/renderer/folio.ts';
import { abrirDiagnostico } from '../../soporte/diagnostico/renderer/hoja.ts';
import {
  mostrarFallaActualizacion,
  verFallaMandada,
} from '../../soporte/fallas/renderer/tarjeta.ts';
import { pintarBotonRespaldo } from '../../soporte/respaldos/renderer/boton.ts';
import {
  abrirRespaldo,
  accionRespaldo,
  pintarRespaldo,
} from '../../soporte/respaldos/renderer/hoja.ts';

const globales = {
  calidadAbiertos,
  cerrarComentario,
  EsperaViva,
  VaremoVoz,
  abrirAltaCon,
  abrirAprobarDistancia,
  abrirBuscar,
  abrirComentario,
  abrirCuenta,
  abrirCuentaEn,
  abrirDespacho,
  abrirDiagnostico,
  abrirEquipo,
  abrirGlosario,
  abrirHojaAhora,
  abrirLeyes,
  abrirPanelRutina,
  abrirVistaDe,
  agrandarChat,
  agregar,
  anotarFolio,
  acaboLaConexion,
  avanzoLaCopia: avanzoFondo,
  cambioLaCopia: cambioFondo,
  cambioElNombre: avisarCambio,
  vaElAlta: alPaso,
  acomodarRielesTamano,
  ajustesCielo,
  alEventoChat,
  avisarRutina,
  botonNorma,
  cerrarTodo,
  correrRutina,
  dejarDeEsperarEntrada,
  dejarDespacho,
  describirPantalla,
  esperarEntrada,
  preguntarPorOtroAparato,
  revisarAvisoDatos,
  mostrarClaudeCode,
  cortarHojas: () => cortarHojas(cortarParrafos),
  elegirAuditoria,
  escucharPlatica,
  etiquetaEnNegritas: (raiz: Node) => arreglar([raiz]),
  guardarCielo,
  ponerHora,
  ponerPedidos,
  habilitar,
  leerLinux,
  leerNota,
  mostrar,
  notaCaptura,
  zonasDeTexto,
  preparar,
  mostrarChat,
  mostrarCompu,
  mostrarCompuChica,
  mostrarLateral,
  pintarAhora,
  formularioDelAlta,
  pintarAlta,
  pintarAjusteTutor,
  pintarApariencia,
  pintarAuditorias,
  pintarCapacitacion,
  pintarBorradores,
  pintarCarta,
  pintarContexto,
  pintarCuadre,
  pintarFirmar,
  pintarGrupo,
  pintarCuenta,
  pintarDespacho,
  refrescarSemana,
  refrescarAgenda,
  revisarDiaDeLaAgenda,
  pintarGlosario,
  pintarHonorarios,
  pintarLecciones,
  pintarLetra,
  pintarLeyes,
  pintarLimites,
  pintarLinux,
  pintarPaquetes,
  pintarRutina,
  pintarOpcionesLeyes,
  primeraLeyes,
  probarLeyes,
  ponerGuia,
  preguntarEnergia,
  pintarSinAcceso,
  pintarTiempoDespacho,
  pintarVisor,
  platicar,
  plegarLimites,
  probarChat,
  probarRed,
  refrescarDecisiones,
  reiniciarChat,
  respuesta,
  revisarDelDespacho,
  restaurar,
  salirDelDespacho,
  vueltaDelDespachoQuieto,
  revisarEsperaCuenta,
  siDeLaPregunta,
  tomarSat,
  subirHastaArriba,
  vueltaDeLasDecisiones,
  verDespacho,
  abrirLoNuevo,
  mostrarQueCambio,
  pintarVersion,
  mostrarFallaActualizacion,
  verFallaMandada,
  abrirRespaldo,
  accionRespaldo,
  pintarBotonRespaldo,
  pintarRespaldo,
};
Object.assign(globalThis, globales);
export type Globales = typeof globales;

// Los que cambian se leen cada vez.
Object.defineProperties(globalThis, {
  cieloPiezas: { get: () => cieloPiezas },
  hojaCopiaVista: { get: () => hojaCopiaVista, set: ponerHojaVista },
  noFunciono: { get: () => noFunciono },
  turnosTerminados: { get: () => turnosTerminados },
  vistaActual: { get: () => vistaActual },
});
