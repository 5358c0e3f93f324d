// Lo del equipo arriba del panel: lo que te toca en el reparto, que la auditoría trabaja en una sola compu, y el aviso
// para el equipo cuando empieza a trabajar en varias.

import { paraCopiar } from '../../../asistente/chat/comun/copiar.ts';
import { botonPedir, claveDeHacer } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { comoSeVe, formatear } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { llavePapel, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import { leFaltaAlgo } from '../../../cimientos/panel/comun/estados.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { esperaLaFinal, leerVisitas } from '../../../cimientos/panel/comun/visitas.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import {
  auxiliarEnEquipo,
  estadoVisto,
  sinAcceso,
} from '../../../cimientos/panel/renderer/en_equipo.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { alPintarVisor, type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { alPortapapeles } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { decirEn } from '../../../cimientos/piezas/renderer/un_momento.ts';
import { vecinos } from '../../../cimientos/piezas/renderer/vecinos.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { alCambiarGuia, guia } from '../../../compu/guia/renderer/estado.ts';
import { llevaHacerlo, preguntaHacerlos } from '../../../fila/tablero/renderer/lleva.ts';
import { pedirLosMios, seLeen, tarjeta, teTocan } from '../comun/mios.ts';
import { abrirEquipoEn, EN_EQUIPO } from './hoja.ts';

const MIOS = 'aviso-equipo';
const SOLO = 'aviso-solo';
const AVISAR = 'aviso-al-equipo';

/** El que va en la visita final todavía no se hace, aunque ya se sepa a quién le toca. */
function losDeHoy(avance: VisorRecord['avance']): Papel[] {
  const visitas = leerVisitas(avance?.visitas);
  return (avance?.papeles ?? []).filter(papel => !esperaLaFinal(papel, visitas));
}

/**
 * Los que el reparto le da a esta persona y siguen por hacer, en el orden del reparto. El que otra compu ya tiene o ya hizo
 * no se le pide otra vez; a quien ya no tiene acceso, ninguno.
 */
export function misDelReparto({ equipo, avance }: Pick<VisorRecord, 'equipo' | 'avance'>): Papel[] {
  if (yaCerrada() || sinAcceso) return [];
  const porHacer = new Map(
    losDeHoy(avance)
      .filter(papel => papel.estado === 'pendiente' && estadoVisto(papel) === 'pendiente')
      .map(papel => [llavePapel(papel.rubro, papel.nombre), papel]),
  );
  return (equipo?.mios ?? []).flatMap(
    ({ rubro, papel }) => porHacer.get(llavePapel(rubro, papel)) ?? [],
  );
}

/** Cuántos más le da, a los que aquí o en otra compu todavía les falta algo. */
function cuantosEsperan({ equipo, avance }: Pick<VisorRecord, 'equipo' | 'avance'>): number {
  const suyos = new Set((equipo?.mios ?? []).map(({ rubro, papel }) => llavePapel(rubro, papel)));
  return losDeHoy(avance).filter(papel => {
    const llave = llavePapel(papel.rubro, papel.nombre);
    const { sinEmpezar, tipo } = equipo?.papeles[llave] ?? {};
    if (!suyos.has(llave)) return false;
    // El que aquí dejó de contar, porque el equipo se quedó con el de otra compu, tampoco se ha empezado.
    if (leFaltaAlgo(papel)) return sinEmpezar || tipo === 'mio';
    return papel.estado === 'pendiente' && sinEmpezar;
  }).length;
}

export function loQueLeToca() {
  const n = visor && !vecinos.copiaCliente?.() ? misDelReparto(visor).length : 0;
  return n > 0 ? [tarjeta(n)] : [];
}

/** Muchos no caben en la frase: van plegados, por rubro. */
function cuales(mios: readonly Papel[]): HTMLElement {
  const rubros = [...new Set(mios.map(({ rubro }) => rubro))].sort((una, otra) =>
    una.localeCompare(otra, 'es', { numeric: true }),
  );
  const deUno = (rubro: string) => {
    const nombre = nombreDeRubro(rubro);
    const suyos = mios.filter(uno => uno.rubro === rubro);
    return con(
      nodo('div', 'equipo-mios'),
      nodo('strong', '', nombre ? `${rubro} · ${nombre}` : rubro),
      con(nodo('ul'), ...suyos.map(uno => nodo('li', 'tal-cual', uno.nombre))),
    );
  };
  return comoFunciona(rubros.map(deUno), `Cuáles · ${mios.length}`);
}

/** Pregunta ahí mismo, en el aviso. */
function hacerlos(mios: readonly Papel[]): HTMLElement {
  const caja = nodo('div');
  const pedido = pedirLosMios(mios);
  const n = mios.length;
  const hacer = botonPedir(n === 1 ? 'Hacerlo' : 'Hacerlos', mios.map(claveDeHacer), {
    ...pedido,
    de: mios,
    claveDePregunta: 'reparto',
    clase: 'boton-acento',
    en: caja,
    pregunta: () =>
      n === 1
        ? preguntaDe('hacerPapel', {
            nombre: mios[0]!.nombre,
            visible: pedido.visible,
            lleva: llevaHacerlo(mios[0]!),
          })
        : preguntaHacerlos(mios, { que: 'papeles que te tocan', visible: pedido.visible }),
  });
  hacer.id = 'hacer-mios';
  return con(caja, botonesJuntos('aviso-botones', hacer));
}

export function irALosMios(): void {
  const cabeza = $(`#${MIOS} .aviso-cabeza`);
  if (cabeza?.ariaExpanded !== 'true') cabeza?.click();
  llevarA($(`#${MIOS}`));
}

let dichos = '';
function pintarMios(mios: readonly Papel[], esperan: number): void {
  const aviso = $(`#${MIOS}`)!;
  ponerOculto(aviso, mios.length === 0);
  // Los de otra auditoría pueden llamarse igual.
  const ahora = JSON.stringify([
    visor?.trabajo,
    esperan,
    ...mios.map(({ rubro, nombre }) => [rubro, nombre]),
  ]);
  if (mios.length === 0 || ahora === dichos) return;
  dichos = ahora;
  const texto = nodo('p', '', teTocan(mios, esperan));
  texto.id = 'aviso-equipo-texto';
  armarAviso(MIOS, 'equipo', '', texto, seLeen(mios) ? null : cuales(mios), hacerlos(mios));
  const n = mios.length;
  const titulo = n === 1 ? 'Te toca un papel en el reparto' : `Te tocan ${n} papeles en el reparto`;
  cabezaAviso(MIOS, { titulo });
}

function pintarSolo(solo: string | null): void {
  ponerOculto($(`#${SOLO}`)!, !solo);
  if (!solo) return;
  if (!$('#aviso-solo-texto')) {
    const texto = nodo('p');
    texto.id = 'aviso-solo-texto';
    const ver = boton('boton-vidrio', 'Tu equipo', () => abrirEquipoEn(EN_EQUIPO));
    const titulo = 'Esta auditoría, en una sola compu';
    armarAviso(SOLO, 'compu', titulo, texto, botonesJuntos('aviso-botones', ver));
  }
  ponerTexto($('#aviso-solo-texto')!, solo);
}

/** La carta que se ofreció, y de cuál auditoría: se pregunta una vez por cada una. */
export const avisoAlEquipo = { para: '', datos: null as { texto: string } | null };

function armarCarta(texto: string, trabajo: Trabajo): void {
  const carta = nodo('div', 'carta cliente-carta');
  formatear(carta, texto);
  const dice = nodo('p', 'mensaje-campo');
  dice.role = 'status';
  const copiar = boton('boton-acento', 'Copiar el aviso', async () => {
    const si = await alPortapapeles(paraCopiar(comoSeVe(texto)));
    const frase = si
      ? 'Copiado: pégalo en el chat o el correo de tu equipo.'
      : 'No se pudo copiar.';
    decirEn(dice, frase, { falla: !si });
  });
  const listo = boton('boton-vidrio', 'Ya lo mandé');
  listo.id = 'aviso-al-equipo-listo';
  const botones = botonesJuntos('aviso-botones', listo, copiar);
  armarAviso(
    AVISAR,
    'equipo',
    'Avísale a tu equipo',
    nodo(
      'p',
      '',
      'Esta auditoría ya trabaja en equipo: avísale a tu equipo qué carpetas va a ver y qué le pides.',
    ),
    comoFunciona([carta], 'Ver el aviso'),
    dice,
    botones,
  );
  conPregunta(listo, 'aviso-al-equipo', () => ({
    cont: $(`#cuerpo-${AVISAR}`),
    reemplaza: botones,
    q: preguntaDe('avisoEquipoMandado'),
    async alSi() {
      const { para } = avisoAlEquipo;
      if (!(await varemo.avisoAlEquipoMandado(trabajo))) return false;
      // Lo que se ve ya puede ser el de otra.
      if (avisoAlEquipo.para !== para) return true;
      avisoAlEquipo.datos = null;
      ponerOculto($(`#${AVISAR}`)!, true);
      return true;
    },
  }));
}

async function pedirLaCarta(para: string, trabajo: Trabajo): Promise<void> {
  Object.assign(avisoAlEquipo, { para, datos: null });
  const datos = await varemo.avisoAlEquipo(miNombre(), trabajo).catch(() => undefined);
  // Ya se pidió la de otra.
  if (avisoAlEquipo.para !== para) return;
  // Su carpeta no contestó: se pide otra vez al volver a pintar.
  if (datos === undefined) avisoAlEquipo.para = '';
  if (!datos) return;
  avisoAlEquipo.datos = datos;
  armarCarta(datos.texto, trabajo);
  // Con lo que se ve ahora, que ya puede ser otra auditoría.
  if (visor) pintarAvisoAlEquipo(visor);
}

/** En un año ya cerrado no queda qué repartir ni a quién avisarle, aunque se le haga un cambio. */
const seCerro = ({ avance }: VisorRecord) => yaCerrada() || Boolean(avance?.legajo?.cerrado);

function pintarAvisoAlEquipo(visor: VisorRecord): void {
  const { trabajo, ejercicio, equipo } = visor;
  const noLeToca = auxiliarEnEquipo() || equipo?.deAntes || equipo?.espera?.avisado;
  const seOfrece = equipo?.activo && !seCerro(visor) && !vecinos.copiaCliente?.() && !noLeToca;
  const para = `${trabajo}|${ejercicio}`;
  if (seOfrece && avisoAlEquipo.para !== para) void pedirLaCarta(para, trabajo);
  ponerOculto($(`#${AVISAR}`)!, !seOfrece || !avisoAlEquipo.datos);
}

/** Lo que dice el botón «Tu equipo» de cómo trabaja esta auditoría. */
function comoTrabaja(visor: VisorRecord | null): string {
  const { equipo, capacidadBoton } = visor ?? {};
  if (capacidadBoton) return capacidadBoton;
  if (equipo?.activo) return 'Esta auditoría, en equipo';
  if (equipo?.solo) return 'Esta auditoría, en una compu';
  return guia.actual?.soloRevisa ? 'Quién hace qué' : 'La fila de esta compu';
}

export function iniciarAvisosDelEquipo(): void {
  const decir = (visor: VisorRecord | null) => ponerTexto($('#equipo-estado')!, comoTrabaja(visor));
  decir(null);
  alPintarVisor(decir);
  alCambiarGuia(() => decir(visor));
}

export const pintores: readonly Pintor[] = [
  {
    de: ['equipo', 'avance', 'correcciones', 'fechas'],
    pintar(visor) {
      pintarMios(misDelReparto(visor), cuantosEsperan(visor));
      pintarSolo((!seCerro(visor) && visor.equipo?.solo) || null);
      pintarAvisoAlEquipo(visor);
    },
  },
];
