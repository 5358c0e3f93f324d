// Un papel que hicieron dos compus es un solo renglón: dice quién más lo hizo, abre el suyo y deja escoger con cuál se queda
// el equipo.
import {
  faltaQueEscojan,
  SE_ESCOGE_ANTES,
  tambienLoHizoOtro,
} from '../../../cimientos/panel/comun/avance.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { alDecirQueSi, laQueSeVe, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { PapelConEquipo, PapelEnOtra } from '../../../equipo/entre_compus/comun/papeles.ts';
import { lista } from '../../../equipo/entre_compus/comun/quien.ts';
import type { DeOtra } from '../../../equipo/entre_compus/comun/registros.ts';
import { porEscoger, quienMasLoHizo } from '../../../equipo/entre_compus/renderer/papeles.ts';
import { enCuantoDifieren, quienYCuando } from '../comun/versiones.ts';
import { botonAbrirDeOtra } from './abrir_de_otra.ts';
import { botonAbrir } from './renglon.ts';

/** `a`: la compu que hizo el que se queda; null, ésta. */
function botonQuedarse(
  papel: PapelConEquipo,
  a: string | null,
  de: string,
  suyo = boton('liga', `Quedarnos con ${de}`),
): HTMLElement {
  const { nombre, rubro } = papel;
  const clave = `se-queda:${rubro}|${nombre}|${a ?? 'aqui'}`;
  return conPregunta(suyo, clave, () => {
    const trabajo = laQueSeVe();
    const fila = suyo.closest('.version') && suyo.closest('.fila-papel');
    const botones = fila?.querySelector<HTMLElement>(':scope > .botones-tarjeta');
    return {
      // Mientras se pregunta, las dos siguen a la vista.
      ...(botones && { reemplaza: botones }),
      q: {
        pregunta: `¿Quedarse con ${de}?`,
        texto: `De “${nombre}” cuenta ése en todas las compus de la auditoría, y es el que se revisa. El otro deja de contar; su archivo se queda en su compu.`,
        boton: `Quedarnos con ${de}`,
      },
      alSi: () =>
        alDecirQueSi(varemo.escogerPapel({ trabajo, rubro, papel: nombre, a, quien: miNombre() })),
    };
  });
}

const elDe = ({ quien }: DeOtra) => `el de ${quien}`;

interface Version {
  /** La compu que lo hizo; null, ésta. */
  a: string | null;
  de: string;
  /** Quién lo hizo, si `de` no lo dice. */
  quien?: string;
  desde: string | undefined;
  abrir: HTMLElement | false;
}

const deOtra = (suyo: PapelEnOtra): Version => ({
  a: suyo.deOtra.compu,
  de: elDe(suyo.deOtra),
  desde: suyo.desde,
  abrir: lista(suyo.legajo).length > 0 && botonAbrirDeOtra(suyo),
});

/** Lo que ya se comparó, mientras ninguno de los dos cambie. */
const comparados = new Map<string, string>();
const OTRA_VEZ = 15_000;

/** En cuántas cifras no coincide con el primero. Comparar dos libros tarda, y la copia del otro puede venir en camino. */
function cuantoDifiere({ nombre, rubro }: PapelConEquipo, uno: Version, otro: Version) {
  const trabajo = laQueSeVe();
  const llave = JSON.stringify([trabajo, rubro, nombre, ...[uno, otro].map(v => [v.a, v.desde])]);
  const dice = nodo('p', 'nota-papel', comparados.get(llave) ?? '');
  async function comparar(): Promise<void> {
    const cual = { rubro, papel: nombre, uno: uno.a, otro: otro.a! };
    const dicho = await varemo.cuantoDifieren(cual, trabajo).catch(() => ({ error: '' }));
    ponerTexto(dice, enCuantoDifieren(dicho, uno.de));
    if (!('error' in dicho)) comparados.set(llave, dice.textContent!);
    else setTimeout(() => dice.isConnected && void comparar(), OTRA_VEZ);
  }
  if (!comparados.has(llave)) void comparar();
  return dice;
}

function caja(papel: PapelConEquipo, suya: Version, primera: Version): HTMLElement {
  const { a, abrir, de, desde, quien } = suya;
  const grupo = nodo('div', 'version');
  grupo.role = 'group';
  grupo.ariaLabel = conMayuscula(de);
  const escoger = botonQuedarse(papel, a, de, boton('boton-vidrio', 'Escoger éste'));
  return con(
    grupo,
    nodo('p', 'version-de', conMayuscula(de)),
    nodo('p', 'nota-papel', quienYCuando(quien, desde, Date.now())),
    suya !== primera && cuantoDifiere(papel, primera, suya),
    con(nodo('div', 'bloque-botones'), abrir, escoger),
  );
}

/** Lado a lado, para compararlos. */
function lasVersiones(papel: PapelConEquipo, otros: readonly PapelEnOtra[]): HTMLElement[] {
  const { desde, suyo } = papel;
  const aqui = { a: null, de: 'el de esta compu', quien: miNombre(), desde };
  const primera = suyo ? deOtra(suyo) : { ...aqui, abrir: botonAbrir(papel) };
  const quienes = otros.map(otro => tambienLoHizoOtro(otro.deOtra.quien, otro.estado));
  const todas = [primera, ...otros.map(deOtra)];
  return [
    nodo(
      'p',
      'nota-papel',
      `${quienes.join(' ')} Escoge con cuál se queda el equipo, y ése se revisa.`,
    ),
    con(nodo('div', 'versiones'), ...todas.map(una => caja(papel, una, primera))),
  ];
}

/** Vacío si nadie más lo hizo. */
export function tambienLoHizo(papel: PapelConEquipo): HTMLElement[] {
  const versiones = porEscoger(papel);
  if (versiones.length > 0) return lasVersiones(papel, versiones);
  const { suyo } = papel;
  if (soloVer)
    return [
      ...(papel.tambien ?? []).map(({ quien, estado }) =>
        tambienLoHizoOtro(quien ?? 'otra compu', estado),
      ),
      ...(faltaQueEscojan(papel) ? [SE_ESCOGE_ANTES] : []),
    ].map(dice => nodo('p', 'nota nota-papel', dice));
  // Lo ya aprobado no se quita escogiendo otro.
  const seEscoge = !auxiliarEnEquipo() && !yaCerrada();
  const [aqui, este] = suyo ? [suyo.deOtra.compu, elDe(suyo.deOtra)] : [null, 'el de esta compu'];
  const enEsta = con(
    nodo('div', 'tambien-lo-hizo'),
    nodo('p', 'nota-papel', 'También se hizo en esta compu.'),
    seEscoge && papel.estado !== 'revisado' && botonQuedarse(papel, null, 'el de esta compu'),
  );
  const { otros, cedieron, escogida, esEste } = quienMasLoHizo(papel);
  const quedo = esEste && !papel.hecho_aqui && papel.estado !== 'revisado';
  // El panel lo sabe antes que lo de las demás compus: el que no se escogió ya no se ofrece.
  const siguen = otros.filter(({ estado }) => !quedo || estado === 'revisado');
  const deOtras = siguen.map(otro => {
    const ligas = [
      lista(otro.legajo).length > 0 && botonAbrirDeOtra(otro, 'liga', 'Abrir el suyo'),
      seEscoge && otro.estado !== 'revisado' && botonQuedarse(papel, aqui, este),
      seEscoge &&
        papel.estado !== 'revisado' &&
        botonQuedarse(papel, otro.deOtra.compu, elDe(otro.deOtra)),
    ];
    return con(
      nodo('div', 'tambien-lo-hizo'),
      nodo('p', 'nota-papel', tambienLoHizoOtro(otro.deOtra.quien, otro.estado)),
      ...ligas,
    );
  });
  if (papel.hecho_aqui) return [enEsta, ...deOtras];
  const porLlegar = cedieron.find(({ compu }) => compu === escogida);
  if (porLlegar) {
    const dice = `El equipo se quedó con ${elDe(porLlegar)}: cuenta en cuanto allá se sepa.`;
    const regresar = seEscoge && botonQuedarse(papel, aqui, este);
    return [con(nodo('div', 'tambien-lo-hizo'), nodo('p', 'nota-papel', dice), regresar)];
  }
  if (!quedo || deOtras.length > 0) return deOtras;
  // También desde aquí: en la compu que cedió puede trabajar un auxiliar.
  const losDemas = seEscoge
    ? cedieron.map(otra => botonQuedarse(papel, otra.compu, elDe(otra)))
    : [];
  const dice = nodo('p', 'nota-papel', 'El equipo se quedó con éste.');
  return [con(nodo('div', 'tambien-lo-hizo'), dice, ...losDemas)];
}
