// Lo que dice `_control/preguntas.json`, que sólo escriben los programas del plugin.

import {
  type EntroALaFicha,
  porContestar,
  type Tarjeta,
} from '../../../asistente/sesiones/comun/tarjeta.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { CuentaDeLaFicha, EnLosMapas } from '../comun/ficha.ts';

type Cruda = Record<string, unknown> & { id: string };

export const PREGUNTAS = '_control/preguntas.json';

const UN_DIA = 86_400_000;

const texto = (valor: unknown): string | null =>
  typeof valor === 'string' && valor.trim() ? valor : null;
const registro = (valor: unknown) => (esRegistro(valor) ? valor : null);

export function crudas(dicho: unknown): Cruda[] {
  const lista = registro(dicho)?.preguntas;
  if (!Array.isArray(lista)) return [];
  return lista.filter((una): una is Cruda => esRegistro(una) && /^Q\d+$/.test(String(una.id)));
}

const esWeb = (fuente: string) => /^https:\/\/\S+$/.test(fuente);

/** Lo que está suelto en la copia de una carpeta: `archivos` es cómo la guarda Varemo. */
const SUELTO = /[\\/]\d{4}[\\/](cliente|equipo|legajo)[\\/]archivos[\\/][^\\/]+$/;

/** El nombre de la fuente y de dónde es; la ruta no sale de aquí. */
function deLaFuente(fuente: string | null): Pick<Tarjeta, 'fuente' | 'fuenteDe'> {
  if (!fuente) return { fuente: null, fuenteDe: null };
  const url = esWeb(fuente) && URL.canParse(fuente) ? new URL(fuente) : null;
  const partes = (url?.pathname ?? fuente).split(/[\\/]/).filter(Boolean);
  const suya = SUELTO.exec(fuente)?.[1];
  const carpeta = suya ? `la carpeta del ${suya}` : (partes.at(-2) ?? null);
  const de = url ? url.hostname.replace(/^www\./, '') : carpeta;
  return { fuente: partes.at(-1) ?? de, fuenteDe: de };
}

function deLaFicha(dicha: unknown): Tarjeta['ficha'] {
  const ficha = registro(dicha);
  if (!ficha) return null;
  return {
    seccion: Number(ficha.seccion) || null,
    papel: texto(ficha.papel),
    que: texto(ficha.que),
    operacion: ficha.operacion === 'cambiar' ? 'cambiar' : 'agregar',
    texto: texto(ficha.texto) ?? '',
    antes: texto(ficha.antes),
  };
}

function deLoQueAnota(dicho: unknown): Pick<Tarjeta, 'anota'> {
  const suyo = registro(dicho);
  if (!suyo) return {};
  return { anota: { leido: texto(suyo.leido), quienDirige: suyo.decide !== 'contestar' } };
}

export function tarjetaDe(una: Cruda): Tarjeta {
  const esAviso = una.tipo === 'aviso';
  const aviso = esAviso ? registro(una.aviso) : null;
  const pidio = esAviso ? texto(una.de) : null;
  const corregida = Array.isArray(una.correcciones) ? registro(una.correcciones.at(-1)) : null;
  const [rechazada, retirada, respuesta] = [
    registro(una.rechazada_antes),
    registro(una.retirada),
    registro(una.respuesta),
  ];
  // Lo que se dice de ella es que se quitó: quién y cuándo son de eso.
  const cierre = una.estado === 'quitada' ? (registro(una.quitada) ?? respuesta) : respuesta;
  return {
    id: una.id,
    t: texto(una.t),
    tipo: texto(una.tipo) ?? '',
    estado: texto(una.estado) ?? '',
    titulo: texto(una.titulo),
    ejercicio: texto(una.ejercicio),
    materialidadDe: texto(registro(una.materialidad)?.ejercicio),
    ...(una.cambio ? { delLegajo: true } : {}),
    ...deLoQueAnota(una.anota),
    pregunta: texto(una.pregunta),
    recomendacion: texto(una.recomendacion),
    evidencia: texto(una.evidencia),
    fundamento: texto(una.fundamento),
    ...deLaFuente(texto(una.fuente)),
    duda: texto(una.duda),
    ficha: deLaFicha(una.ficha),
    corregida: corregida && { antes: texto(corregida.antes) },
    aviso: aviso && {
      tipo: texto(aviso.tipo) ?? '',
      texto: texto(aviso.texto) ?? '',
      fuente: texto(aviso.fuente),
      cita: texto(aviso.cita),
    },
    que: esAviso ? texto(una.que) : null,
    correccion: esAviso ? texto(una.correccion) : null,
    ...(pidio && { pidio }),
    ...(esAviso && una.decide === 'encargado' && { decide: una.decide }),
    ...(esAviso && una.saca === true && { saca: una.saca }),
    importa: textos(una.importa),
    rechazadaAntes: rechazada && { t: texto(rechazada.t), porque: texto(rechazada.porque) },
    retirada: retirada && { razon: texto(retirada.razon) },
    respuesta: respuesta && {
      quien: texto(cierre?.quien) ?? '',
      t: texto(cierre?.t) ?? '',
      eleccion: texto(respuesta.eleccion) ?? '',
      visible: texto(respuesta.visible) ?? '',
      texto: texto(respuesta.texto),
      vez: texto(respuesta.vez),
    },
  };
}

/** Las cerradas siguen un día: la tarjeta que ya está en el chat alcanza a decir cómo quedó. */
function seCerroHoy(una: Cruda, ahora: number): boolean {
  const cierre = (registro(una.quitada) ?? registro(una.respuesta) ?? registro(una.retirada))?.t;
  return ahora - Date.parse(String(cierre)) < UN_DIA;
}

/**
 * `cerrados`, los años en que ya no se trabaja, con una coma entre ellos: lo que choca en uno de ellos ya no entra. Las tarjetas de
 * antes no dicen de qué año son.
 */
export const paraElChat = (todas: readonly Cruda[], ahora = Date.now(), cerrados = ''): Tarjeta[] =>
  todas
    .filter(una => {
      const estado = String(una.estado);
      return porContestar({ estado }) || estado === 'por_corregir' || seCerroHoy(una, ahora);
    })
    .map(tarjetaDe)
    .map(una =>
      una.aviso && una.ejercicio && cerrados.split(',').includes(una.ejercicio)
        ? { ...una, cerrado: true }
        : una,
    );

const UNA_HORA = 3_600_000;

/** Quién dejó algo en la ficha y cuándo; null si no ha entrado. */
function comoEntro(una: Cruda): { quien: string | null; t: string } | null {
  const [juez, respuesta] = [registro(una.juez), registro(una.respuesta)];
  const { tipo, estado } = una;
  if (estado === 'confirmada' && juez?.dictamen === 'aprueba')
    return { quien: 'el asistente revisor', t: String(juez.t) };
  const { eleccion } = respuesta ?? {};
  const aceptada = tipo === 'ficha' && estado === 'contestada' && eleccion === 'si';
  // Lo que alguien pidió corregir ya no dice eso: lo nuevo entró por su cuenta.
  const confirmada = tipo === 'agregada' && estado === 'confirmada' && eleccion !== 'corregir';
  if (respuesta && (aceptada || confirmada))
    return { quien: texto(respuesta.quien), t: String(respuesta.t) };
  return tipo === 'agregada' && estado === 'agregada' ? { quien: null, t: String(una.t) } : null;
}

function porQuitarDe(dicho: unknown): EntroALaFicha['porQuitar'] {
  const pedido = registro(dicho);
  if (!pedido) return null;
  const { quien, t, razon, vez } = pedido;
  return {
    quien: texto(quien) ?? '',
    t: texto(t) ?? '',
    razon: texto(razon) ?? '',
    vez: texto(vez) ?? '',
  };
}

export function cuentaDeLaFicha(todas: readonly Cruda[]): CuentaDeLaFicha {
  const cuantas = (cuales: (una: Cruda) => unknown) => todas.filter(cuales).length;
  const contestada = ({ tipo, estado }: Cruda) => tipo === 'ficha' && estado === 'contestada';
  const agregada = ({ tipo, estado }: Cruda) => tipo === 'agregada' && estado !== 'quitada';
  return {
    contestadas: cuantas(contestada),
    aceptadas: cuantas(una => contestada(una) && registro(una.respuesta)?.eleccion === 'si'),
    agregadas: cuantas(agregada),
    revisadas: cuantas(una => agregada(una) && una.estado === 'confirmada'),
    conElJuez: cuantas(({ estado }) => estado === 'con_el_juez'),
  };
}

const numero = (valor: unknown) => (typeof valor === 'number' ? valor : 0);

/** Lo que dijo `preguntas.py propuestas`. */
export function enLosMapas(dicho: Readonly<Record<string, unknown>>): EnLosMapas | null {
  if (!Array.isArray(dicho.por_pasar)) return null;
  const porPasar = dicho.por_pasar.filter(esRegistro).flatMap(una => {
    const dice = texto(una.texto);
    if (!dice) return [];
    const [archivo, donde] = [texto(una.archivo) ?? '', texto(una.donde) ?? ''];
    const [seccion, papeles] = [texto(una.seccion) ?? '', texto(una.papeles) ?? ''];
    const renglon = numero(una.renglon) || null;
    const espera = una.espera === true;
    return [{ archivo, renglon, donde, seccion, texto: dice.slice(0, 300), papeles, espera }];
  });
  return { porPasar, mas: numero(dicho.mas), enEspera: numero(dicho.en_espera) };
}

/** Lo que está en la ficha; lo que se quitó se ve una hora. */
export function entraron(todas: readonly Cruda[], ahora = Date.now()): EntroALaFicha[] {
  return todas
    .flatMap(una => {
      const ficha = deLaFicha(una.ficha);
      const dicha = una.estado === 'quitada' ? registro(una.quitada) : null;
      const reciente = dicha && ahora - Date.parse(String(dicha.t)) < UNA_HORA;
      const quitada = reciente ? { quien: texto(dicha.quien) ?? '', t: String(dicha.t) } : null;
      const entro = comoEntro(una) ?? (quitada && { quien: null, t: quitada.t });
      if (!ficha || !entro) return [];
      return [{ id: una.id, ficha, ...entro, quitada, porQuitar: porQuitarDe(una.por_quitar) }];
    })
    .sort((a, b) => (a.t < b.t ? 1 : a.t > b.t ? -1 : 0));
}

/** La ruta o la dirección de la fuente de una pregunta. */
export const fuenteDe = (todas: readonly Cruda[], id: string): string | null =>
  texto(todas.find(una => una.id === id)?.fuente);
export { esWeb };
