// Lo que la nube suplente contesta. Agregar una ruta es agregar un renglón: recibe lo que se pidió y
// regresa los datos, o `rechazar` con la frase para la persona.
import { independencia } from './calidad/independencia.ts';
import { anotarCalidad, calidad } from './calidad/registro.ts';
import { leerAccesos, recibirAccesos } from './despacho/accesos.ts';
import { anunciar } from './despacho/anunciar.ts';
import { auditorias } from './despacho/auditorias.ts';
import { cambiarResponsables } from './despacho/calidad.ts';
import { capacidad, poder } from './despacho/capacidad.ts';
import { anotarCapacitacion, capacitacion } from './despacho/capacitacion.ts';
import { compus, estadoDeCompu, quitarCompu } from './despacho/compus.ts';
import { abrioCopia, cambiarCopia, cambiarNoche, cuenta, hora } from './despacho/cuenta.ts';
import { encargados, ponerEncargado } from './despacho/encargados.ts';
import { equipos, guardarEquipo } from './despacho/equipos.ts';
import { aprobarExpediente } from './despacho/expediente.ts';
import { firma, firmar } from './despacho/firmas.ts';
import * as gente from './despacho/gente.ts';
import { anotarHonorarios, honorarios } from './despacho/honorarios.ts';
import { entrar } from './despacho/invitaciones.ts';
import { cambiarPoliticas } from './despacho/politicas.ts';
import { aprobar, reparto } from './despacho/reparto.ts';
import { apartar, terminar } from './despacho/rutina.ts';
import { informar, latir, tablero } from './despacho/tablero.ts';
import { anotarHoras, recibirTiempo, tiempo } from './despacho/tiempo.ts';
import * as avisos from './distancia/avisos.ts';
import * as celulares from './distancia/celulares.ts';
import * as conteos from './distancia/conteos.ts';
import * as copias from './distancia/copias.ts';
import * as decisiones from './distancia/decisiones.ts';
import * as papeles from './distancia/papeles.ts';
import type { Pedido } from './pedido.ts';
import * as plantillas from './plantillas.ts';
import { recibirComentario } from './soporte/comentarios.ts';
import * as diagnosticos from './soporte/diagnosticos.ts';
import { loNuevo } from './soporte/lo_nuevo.ts';
import { versiones } from './soporte/versiones.ts';

type Ruta<P = Pedido> = (pedido: P) => object;

/** Las que piden el acceso de una persona del despacho. */
export const RUTAS: Readonly<Record<string, Ruta>> = {
  'GET /v1/cuenta': cuenta,
  'GET /v1/hora': hora,
  'POST /v1/actualizar/noche': cambiarNoche,

  'GET /v1/personas': gente.personas,
  'POST /v1/personas': gente.invitarNueva,
  'POST /v1/personas/invitar': gente.invitarOtraVez,
  'POST /v1/personas/baja': gente.quitar,
  'POST /v1/personas/rol': gente.cambiarPapel,
  'POST /v1/personas/nombre': gente.cambiarNombre,
  'POST /v1/lugar': gente.ponerLugar,
  'GET /v1/socios': gente.socios,
  'GET /v1/compus': compus,
  'POST /v1/compus/quitar': quitarCompu,
  'POST /v1/compu/estado': estadoDeCompu,
  'POST /v1/compu/informar': informar,
  'POST /v1/compu/latido': latir,
  'POST /v1/compu/capacidad': poder,

  'GET /v1/auditorias': auditorias,
  'POST /v1/auditorias/anunciar': anunciar,
  'GET /v1/encargados': encargados,
  'POST /v1/encargados': ponerEncargado,
  'GET /v1/equipos': equipos,
  'POST /v1/equipos': guardarEquipo,
  'GET /v1/accesos': leerAccesos,
  'POST /v1/accesos': recibirAccesos,
  'POST /v1/vistas/abierta': abrioCopia,
  'POST /v1/vistas/copia': cambiarCopia,
  'GET /v1/tablero': tablero,
  'GET /v1/capacidad': capacidad,
  'GET /v1/reparto': reparto,
  'POST /v1/reparto': aprobar,
  'POST /v1/rutina/apartar': apartar,
  'POST /v1/rutina/terminar': terminar,
  'GET /v1/firmas': firma,
  'POST /v1/firmas': firmar,

  'POST /v1/vistas': copias.lista,
  'POST /v1/vistas/traer': copias.traer,
  'POST /v1/vistas/como-esta': copias.comoEsta,
  'POST /v1/vistas/piezas': copias.recibirPiezas,
  'POST /v1/vistas/publicar': copias.publicar,
  'POST /v1/vistas/mandar': copias.mandar,
  'POST /v1/vistas/quitar': copias.quitar,
  'POST /v1/papeles': papeles.pedir,
  'POST /v1/papeles/como-va': papeles.comoVa,
  'POST /v1/papeles/servir': papeles.servir,

  'POST /v1/conteos': conteos.mandar,
  'GET /v1/conteos/por-recibir': conteos.porRecibir,
  'POST /v1/conteos/traer': conteos.traer,
  'POST /v1/conteos/llegaron': conteos.llegaron,
  'GET /v1/celulares': celulares.lista,
  'POST /v1/celulares/invitar': celulares.invitar,
  'POST /v1/celulares/quitar': celulares.quitar,
  'POST /v1/celulares/llave': celulares.cambiarLlave,
  'GET /v1/celulares/avisos': avisos.comoEstan,
  'POST /v1/celulares/avisos': avisos.cambiar,

  'GET /v1/decisiones': decisiones.mias,
  'POST /v1/decisiones': decisiones.mandar,
  'POST /v1/decisiones/confirmar': decisiones.confirmar,
  'POST /v1/decisiones/retirar': decisiones.retirar,
  'GET /v1/decisiones/por-aplicar': decisiones.porAplicar,
  'POST /v1/decisiones/tomar': decisiones.tomar,
  'POST /v1/decisiones/quedo': decisiones.quedo,

  'GET /v1/tiempo': tiempo,
  'POST /v1/tiempo': recibirTiempo,
  'POST /v1/tiempo/horas': anotarHoras,
  'GET /v1/honorarios': honorarios,
  'POST /v1/honorarios': anotarHonorarios,
  'GET /v1/capacitacion': capacitacion,
  'POST /v1/capacitacion': anotarCapacitacion,
  'POST /v1/despacho/expediente': aprobarExpediente,
  'POST /v1/despacho/politicas': cambiarPoliticas,
  'POST /v1/despacho/responsables': cambiarResponsables,
  'GET /v1/despacho/independencia': independencia,
  'GET /v1/despacho/calidad': calidad,
  'POST /v1/despacho/calidad': anotarCalidad,

  'POST /v1/comentarios': recibirComentario,

  'GET /v1/plantillas': plantillas.lista,
  'GET /v1/plantillas/archivo': plantillas.archivo,
  'POST /v1/plantillas/ofrecer': plantillas.ofrecer,
  'GET /v1/lo-nuevo': loNuevo,
};

/** Ésta también a quien ya perdió el acceso: así avisa que su copia se borró. No le dice nada del despacho. */
export const AUN_SIN_ACCESO = 'POST /v1/accesos';

/** Las que también contesta a una compu sin despacho. */
export const ABIERTAS: Readonly<Record<string, Ruta<Omit<Pedido, 'persona'>>>> = {
  'HEAD /salud': () => ({}),
  // Hace las veces de internet para una compu de desarrollo.
  'HEAD /internet': () => ({}),
  'GET /v1/version': pedido => ({
    ...versiones(pedido),
    claude_code: { minima: '2.1.290', probada: '2.1.300', malas: ['2.1.305'] },
  }),
  'POST /v1/diagnostico': diagnosticos.recibir,
  'POST /v1/invitacion': entrar,
  'POST /v1/celulares/entrar': celulares.entrar,
};
