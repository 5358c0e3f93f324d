// Lo que la aplicación usa de la página cuando se fotografía y se revisa a sí misma.

import { abrirHojaAhora, pintarAhora } from './ahora/tarjeta.ts';
import { abrirAltaCon } from './auditorias/alta/iniciar.ts';
import { elegirAuditoria } from './auditorias/cambio.ts';
import { pintarAuditorias } from './auditorias/lista.ts';
import { abrirBuscar } from './buscar/hoja.ts';
import { agrandarChat, mostrarChat } from './chat/columna/columna.ts';
import { mandadosEnFoto } from './chat/envio/mandar.ts';
import { agregar } from './chat/mensajes/burbujas.ts';
import { subirHastaArriba } from './chat/mensajes/lugar.ts';
import { respuesta } from './chat/mensajes/respuesta.ts';
import { probarChat } from './chat/platica/abrir.ts';
import { reiniciarChat, restaurar } from './chat/platica/restaurar.ts';
import { alEventoChat } from './chat/turno/eventos.ts';
import { turnosTerminados } from './chat/turno/fin.ts';
import { habilitar } from './chat/turno/turno.ts';
import { dejarDeEsperarEntrada, esperarEntrada, preguntarPorOtroAparato } from './claude/entrar.ts';
import { revisarAvisoDatos } from './claude/privacidad.ts';
import { mostrarClaudeCode } from './claude/version.ts';
import { mostrarCompu } from './compu/vista.ts';
import { cambioFondo } from './copias/iniciar.ts';
import { avanzo, preparar } from './copias/preparar.ts';
import { pintarSinAcceso } from './cuenta/acceso.ts';
import { abrirCuenta, abrirCuentaEn, pintarCuenta } from './cuenta/hoja.ts';
import { preguntarEnergia } from './fila/energia.ts';
import { pintarLimites, plegarLimites } from './fila/limites.ts';
import { abrirGlosario, pintarGlosario } from './glosario/hoja.ts';
import { ponerGuia } from './guia/estado.ts';
import { botonNorma } from './leyes/citas.ts';
import { abrirLeyes, pintarLeyes, probarLeyes } from './leyes/hoja.ts';
import { pintarOpcionesLeyes, primera as primeraLeyes } from './leyes/vista.ts';
import { pintarLinux } from './linux/vista.ts';
import { pintarApariencia } from './marco/apariencia.ts';
import { ajustesCielo, cieloPiezas, guardarCielo } from './marco/cielo.ts';
import { mostrarLateral } from './marco/lateral.ts';
import { pintarLetra } from './marco/letra.ts';
import { probarRed } from './marco/red.ts';
import { mostrar, vistaActual } from './marco/vistas.ts';
import { leerNota } from './notas/hoja.ts';
import { FOTO } from './pagina.ts';
import { pintarVisor } from './panel/visor.ts';
import { pintarPaquetes } from './paquetes/iniciar.ts';
import { cerrarTodo, cortarParrafos } from './piezas/pliegues/pliegues.ts';
import { siDeLaPregunta } from './piezas/pregunta/pregunta.ts';
import * as EsperaViva from './piezas/senales/esperas.ts';
import { escuchar as escucharPlatica } from './platicas/eventos.ts';
import { platicar } from './platicas/platicar.ts';
import { avisarRutina, correrRutina } from './rutina/avisos.ts';
import { abrirPanelRutina } from './rutina/panel.ts';
import { cortarHojas } from './texto/hojas.ts';
import { arreglar } from './texto/vigilar.ts';

const globales = {
  EsperaViva,
  FOTO,
  abrirAltaCon,
  abrirBuscar,
  abrirCuenta,
  abrirCuentaEn,
  abrirGlosario,
  abrirHojaAhora,
  abrirLeyes,
  abrirPanelRutina,
  agrandarChat,
  agregar,
  avanzoLaCopia: avanzo,
  cambioLaCopia: cambioFondo,
  ajustesCielo,
  alEventoChat,
  avisarRutina,
  botonNorma,
  cerrarTodo,
  correrRutina,
  dejarDeEsperarEntrada,
  esperarEntrada,
  preguntarPorOtroAparato,
  revisarAvisoDatos,
  mostrarClaudeCode,
  cortarHojas: () => cortarHojas(cortarParrafos),
  elegirAuditoria,
  escucharPlatica,
  etiquetaEnNegritas: (raiz: Node) => arreglar([raiz]),
  guardarCielo,
  habilitar,
  leerNota,
  mandadosEnFoto,
  mostrar,
  preparar,
  mostrarChat,
  mostrarCompu,
  mostrarLateral,
  pintarAhora,
  pintarApariencia,
  pintarAuditorias,
  pintarCuenta,
  pintarGlosario,
  pintarLetra,
  pintarLeyes,
  pintarLimites,
  pintarLinux,
  pintarPaquetes,
  pintarOpcionesLeyes,
  primeraLeyes,
  probarLeyes,
  ponerGuia,
  preguntarEnergia,
  pintarSinAcceso,
  pintarVisor,
  platicar,
  plegarLimites,
  probarChat,
  probarRed,
  reiniciarChat,
  respuesta,
  restaurar,
  siDeLaPregunta,
  subirHastaArriba,
};
Object.assign(globalThis, globales);
export type Globales = typeof globales;

// Los que cambian se leen cada vez.
Object.defineProperties(globalThis, {
  cieloPiezas: { get: () => cieloPiezas },
  turnosTerminados: { get: () => turnosTerminados },
  vistaActual: { get: () => vistaActual },
});
