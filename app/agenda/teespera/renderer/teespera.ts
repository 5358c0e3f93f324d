// «Lo que espera de ti», arriba del panel: un renglón por cada cosa, con su botón. Un tema con algo que
// espera a la persona dice aquí qué hace su botón.

import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { esDe } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { llavePapel, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { enDespacho, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import {
  auxiliarEnEquipo,
  estadoVisto,
  firmaEsta,
  noLeToca,
  sinAcceso,
} from '../../../cimientos/panel/renderer/en_equipo.ts';
import { noCorre } from '../../../cimientos/panel/renderer/encargo.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { type Pintor, repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { svg, type TRAZOS } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { porCuadro } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { abiertasAqui } from '../../../cimientos/piezas/renderer/pliegues/abiertas.ts';
import { enfocarEn, llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';
import { correoPorMandar } from '../../../dudas/cliente/comun/ver.ts';
import { SOLA_NO } from '../../../papeles/calificacion/comun/cortada.ts';
import {
  anotarPedidos,
  calificandose,
  faltanDeCalificar,
  pedidoDeCalificar,
} from '../../../papeles/calificacion/renderer/atencion.ts';
import {
  type ClaveDeEspera,
  DEJAR,
  type Espera,
  type PendienteAbierto,
  teEspera,
} from '../comun/teespera.ts';

/** A dónde lleva, o qué hace, el botón de cada clave. */
type Hacer = (fila: Espera, boton: HTMLButtonElement) => unknown;

const PROPIOS = {
  revisar: irARevisar,
  corregir(espera: Espera, suyo: HTMLButtonElement) {
    // Los que sólo lleva otra compu se atienden con lo demás de ella.
    const deAqui = visor?.avance?.papeles.some(({ estado }) => estado === 'por_corregir');
    if (deAqui) irAPapel('por_corregir');
    else vecinos.deEquipo?.(espera, suyo);
  },
};

/** «Por calificar» se pide desde su renglón. */
type DeOtros = Record<Exclude<ClaveDeEspera, keyof typeof PROPIOS | 'calificar'>, Hacer> & {
  /** Lo que detiene el informe y sólo decide ella, como socio que firma o como revisor de su calidad: va antes que todo. */
  deLaFirma: () => readonly Espera[];
  /** Con todo aprobado, el siguiente paso hasta cerrar el legajo. */
  loQueSigue: () => readonly Espera[];
  /** Lo que le toca en el reparto y lo que le espera en las otras compus de la auditoría. */
  deSuEquipo: () => readonly Espera[];
  /** De la carpeta del equipo, lo que nadie ha decidido si es del cliente: va al final. */
  queDetuvoElFiltro: () => readonly Espera[];
  /** En la copia de una que lleva otra compu, lo que se le manda a ella. */
  deLaCopia: () => readonly Espera[];
  /** En la copia, le toca aprobar ese papel y todavía no lo manda. */
  faltaQueLoApruebe: (papel: Papel) => boolean;
  /** Revisa su calidad: sus papeles los aprueba el equipo. */
  revisaLaCalidad: () => boolean;
  /** Los pendientes que esta persona puede decidir. */
  pendientesQueLeTocan: () => readonly PendienteAbierto[];
  /** Los papeles que llevan y también le tocan. */
  papelesEnOtras: () => { corregir: number; revisar: number };
};
const { vecinos, poner } = vecindad<DeOtros>();
export const ponerEsperas = poner;

const hacer = (espera: Espera, suyo: HTMLButtonElement) =>
  ({ ...PROPIOS, calificar: null, ...vecinos })[espera.clave]?.(espera, suyo);

/** Lo que no viene en el panel, al final de la lista y en este orden. */
const aparte = { cuenta: [] as readonly Espera[], accesos: [] as readonly Espera[] };

/** Lo que ese tema espera de la persona, en lugar de lo que había dicho. */
export function ponerEsperasDe(tema: keyof typeof aparte, filas: readonly Espera[]): void {
  if (JSON.stringify(aparte[tema]) === JSON.stringify(filas)) return;
  aparte[tema] = filas;
  repintarVisor('avance');
  if (enDespacho && !soloVer) pintarLoDeLaPersona();
}

/** No es de ninguna auditoría, y hay quien sólo mira copias: también se le dice ahí. */
const deLaPersona = () =>
  aparte.cuenta.filter(({ clave }) => clave === 'otraCompu' || clave === 'relevo');

/** En la lista del despacho no se ve nada de la abierta. */
export const pintarLoDeLaPersona = (): void => ponerEspera(deLaPersona(), 'despacho');

/** A la lista completa, en el primer papel de ésos que espera a la persona, y no sólo al socio. Contesta si hay. */
function irAPapel(estado: string): boolean {
  irASeccion('#lista-revisar');
  $('#ver-mas-lista-revisar.ver-mas')?.click();
  const leToca = (papel: Papel) =>
    soloVer ? vecinos.faltaQueLoApruebe?.(papel) : firmaEsta() || !papel.primera_firma;
  const deOtro = (visor?.avance?.papeles ?? [])
    .filter(papel => estado === 'listo' && !leToca(papel))
    .map(({ rubro, nombre }) => llavePapel(rubro, nombre));
  // Entre los que enseña: el que otra compu ya aprobó también cuenta como listo, y ahí no sale.
  const filas = document.querySelectorAll<HTMLElement>(
    `#revisar-filas > [data-estado="${estado}"]`,
  );
  const fila = [...filas].find(({ dataset }) => !deOtro.includes(dataset.papel!));
  // El primero de todos ya se ve bajo el título de su lista.
  if (fila?.previousElementSibling) llevarA(fila);
  else if (fila) enfocarEn(fila);
  return fila !== undefined;
}

/** Al primero por aprobar, aunque en su lista vaya después de los que se corrigen. */
export function irARevisar(): boolean {
  return irAPapel('listo');
}

/** El único que le pide algo al asistente; los demás llevan a donde se hace. */
function botonCalificar(faltan: readonly Papel[]): HTMLElement {
  const corridas = faltan.map(({ corrida }) => corrida).join();
  return botonPedir('Calificar', `te-espera:calificar:${corridas}`, {
    ...pedidoDeCalificar(faltan),
    clase: 'boton-acento',
    pregunta: 'calificar',
    claveDePregunta: 'te-espera:calificar',
    datos: { nombres: faltan.map(({ nombre }) => nombre) },
    alPedir: en => anotarPedidos(en, faltan),
  });
}

/** Sus botones hacen lo que el tema ofreció; el `value` de cada uno dice cuál es. */
const botonesDe = (espera: Espera, opciones: NonNullable<Espera['opciones']>) =>
  con(
    nodo('div', 'te-espera-opciones'),
    ...opciones.map(([valor, rotulo]) => {
      const lejos = espera.copia ? ' a-distancia' : '';
      const clase = valor === DEJAR ? 'boton-texto' : `boton-vidrio${lejos}`;
      const una = boton(clase, rotulo, () => {
        hacer(espera, una);
        // Lo que se pregunta ahí no se va porque su renglón diga otra cosa, como que la otra compu se apagó.
        const pregunta = una.closest('.te-espera-fila')?.querySelector('.pregunta-quita');
        pregunta?.setAttribute('data-escribe', '');
      });
      una.value = valor;
      return una;
    }),
  );

/** Sin el suyo, su renglón no quedaría parejo con los demás. */
const ICONOS: Readonly<Record<ClaveDeEspera, keyof typeof TRAZOS>> = {
  calificar: 'balanza',
  revisar: 'revisar',
  contestar: 'pregunta',
  corregir: 'corregir',
  tocan: 'equipo',
  pendientes: 'pregunta',
  correo: 'sobre',
  decidir: 'firma',
  platicar: 'pregunta',
  calidad: 'escudo',
  planeacion: 'escudo',
  firmar: 'firma',
  sigue: 'calendario',
  equipoCalidad: 'equipo',
  invitacion: 'sobre',
  lugar: 'gafete',
  lugarDe: 'gafete',
  socioFirma: 'firma',
  relevo: 'firma',
  independencia: 'gafete',
  inspeccion: 'revisar',
  amenaza: 'escudo',
  evaluacionCalidad: 'despacho',
  responsable: 'escudo',
  sinResponsable: 'escudo',
  porBorrar: 'ojo',
  detenidos: 'pausa',
  deEquipo: 'compus',
  pasada: 'pregunta',
  otraCompu: 'compu',
};

interface Fila extends Espera {
  faltan: readonly Papel[];
  /** Lo que salió mal se lee completo sin que se pida. */
  entera: boolean;
}

/** La frase que no cabe en sus dos renglones se abre con el teclado igual que con un clic. */
const marcarCortadas = porCuadro(() => {
  const frases = [...document.querySelectorAll<HTMLElement>('#te-espera-filas .detalle[title]')];
  const cortadas = frases.map(una => una.title === '' || una.scrollHeight > una.clientHeight + 1);
  for (const [i, frase] of frases.entries()) {
    frase.role = cortadas[i] ? 'button' : null;
    frase.ariaExpanded = cortadas[i] ? String(frase.classList.contains('entera')) : null;
    if (cortadas[i]) frase.tabIndex = 0;
    else frase.removeAttribute('tabindex');
  }
});
const tamanos = new ResizeObserver(marcarCortadas);

/** Su frase, en dos renglones cuando mucho; picarla la abre completa, y así se queda. */
function fraseDe({ clave, detalle, entera }: Fila): HTMLElement {
  if (entera) return nodo('p', 'detalle entera', detalle);
  const suya = `espera:${clave}`;
  const frase = nodo('p', 'detalle', detalle);
  const abrir = (abierta: boolean) => {
    frase.classList.toggle('entera', abierta);
    frase.title = abierta ? '' : detalle;
  };
  abrir(abiertasAqui.has(suya));
  frase.addEventListener('click', () => {
    const abierta = !frase.classList.contains('entera');
    if (abierta) abiertasAqui.add(suya);
    else abiertasAqui.delete(suya);
    abrir(abierta);
  });
  frase.addEventListener('keydown', tecla => {
    if (tecla.key !== 'Enter' && tecla.key !== ' ') return;
    tecla.preventDefault();
    frase.click();
  });
  tamanos.observe(frase);
  return frase;
}

function filaDe(espera: Fila): HTMLElement {
  const { clave, tono, titulo, n, pedido, faltan, opciones } = espera;
  const cabeza = nodo('div', 'te-espera-cabeza');
  cabeza.insertAdjacentHTML('beforeend', svg(ICONOS[clave]));
  const cuanto = nodo('span', `chip te-espera-cuanto ${tono}`, `${titulo} · ${n}`);
  const textos = con(nodo('div', 'textos'), con(cabeza, cuanto));
  const fila = nodo('div', `te-espera-fila ${tono}`);
  fila.dataset.clave = clave;
  if (opciones)
    return con(fila, textos, fraseDe(espera), opciones.length > 0 && botonesDe(espera, opciones));
  const suyo: HTMLElement =
    clave === 'calificar' && !pedido
      ? botonCalificar(faltan)
      : boton('boton-vidrio ver', espera.boton, () => hacer(espera, suyo as HTMLButtonElement));
  (suyo as HTMLButtonElement).disabled ||= Boolean(pedido);
  return con(fila, textos, fraseDe(espera), suyo);
}

/** `donde`: lo abierto en una auditoría no se queda abierto en otra. */
function ponerEspera(
  todas: readonly Espera[],
  donde: string | undefined,
  papeles: readonly Papel[] = [],
): void {
  const filas = todas.map(
    (una): Fila => ({
      ...una,
      entera: Boolean(una.falla || una.opciones),
      faltan: una.clave === 'calificar' ? faltanDeCalificar(papeles) : [],
    }),
  );
  ponerOculto($('#te-espera')!, filas.length === 0);
  $('#visor')!.classList.toggle('te-esperan', filas.length > 0);
  ponerFilas($('#te-espera-filas')!, filas, {
    // La pregunta de una auditoría no se queda en el renglón de la que sigue.
    clave: ({ clave, auditoria, copia, compu, cual }) =>
      [clave, auditoria?.trabajo ?? copia?.titulo ?? compu ?? cual].join(),
    fila: filaDe,
    con: donde,
  });
}

export const pintores: readonly Pintor[] = [
  {
    de: [
      ...(['avance', 'calificarPedidas', 'pedidoAlCliente', 'pendientes', 'preguntas'] as const),
      ...([
        'respuestas',
        'pedirEquipo',
        'equipo',
        'correcciones',
        'calidad',
        'ejercicio',
        'fechas',
        'antes',
        'auditable',
        'visitas',
        'perdidas',
      ] as const),
    ],
    pintar({
      avance,
      calificarPedidas,
      pedidoAlCliente,
      pendientes,
      preguntas,
      respuestas,
      ejercicio,
    }) {
      // Lo que lleva otra compu se cuenta aparte.
      const papeles = (avance?.papeles ?? []).filter(
        papel =>
          estadoVisto(papel) === papel.estado &&
          !noCorre(papel) &&
          (!soloVer || papel.estado !== 'listo' || vecinos.faltaQueLoApruebe?.(papel)),
      );
      // Lo ya pedido vuelve a ofrecerse en cuanto nadie lo atiende; lo que se cortó, lo dice.
      const cortadas = (calificarPedidas ?? []).filter(una => una.startsWith(SOLA_NO));
      const suyas = teEspera({
        papeles,
        preguntas: (preguntas ?? []).filter(
          una => esDe(una, ejercicio) && !(una.materialidadDe && noLeToca('materialidad')),
        ),
        pendientes: vecinos.pendientesQueLeTocan?.().filter(uno => !noCorre(uno)),
        cambios: pendientes?.abiertas,
        correo: correoPorMandar(pedidoAlCliente, Boolean(respuestas?.cliente.abierta)),
        pedidas: [...calificandose(papeles), ...cortadas],
        enOtras: vecinos.papelesEnOtras?.(),
        auxiliar: auxiliarEnEquipo(),
        firma: soloVer !== null || firmaEsta(),
      });
      // Lo que el asistente califica solo no espera a nadie, y «Ahora» ya lo dice: no entra a la lista por
      // unos segundos. Si la persona lo tenía a la vista, ahí lee que ya se pidió.
      const aLaVista = $('#te-espera-filas > [data-clave="calificar"]') !== null;
      // Con el legajo cerrado, sólo se contesta lo que el asistente pregunta.
      const esperan = suyas.filter(
        ({ clave, pedido }) =>
          (!pedido || aLaVista) &&
          !(clave === 'revisar' && vecinos.revisaLaCalidad?.()) &&
          // Sin acceso no se contesta ni se le pide al asistente.
          !((clave === 'contestar' || clave === 'corregir') && sinAcceso) &&
          (clave === 'contestar' || !yaCerrada()),
      );
      const deOtras = vecinos.deSuEquipo?.() ?? [];
      const deLaFirma = vecinos.deLaFirma?.() ?? [];
      // Lo que ya espera a quien firma es lo que sigue.
      const sigue = deLaFirma.length > 0 ? [] : (vecinos.loQueSigue?.() ?? []);
      // En una copia espera lo que ahí se decide y las suyas que siguen por borrarse: el asistente de esta compu no es de
      // ella, ni lo demás de la cuenta.
      const porRevisar = esperan.filter(({ clave }) => clave === 'revisar' && soloVer?.decide);
      const todas = soloVer
        ? [
            ...(vecinos.deLaCopia?.() ?? []),
            ...deOtras,
            ...porRevisar,
            ...aparte.accesos,
            ...deLaPersona(),
          ]
        : [
            ...deLaFirma,
            ...sigue,
            ...deOtras,
            ...esperan,
            ...Object.values(aparte).flat(),
            ...(vecinos.queDetuvoElFiltro?.() ?? []),
          ];
      ponerEspera(todas, visor?.trabajo, papeles);
    },
  },
];
