// Un papel que hicieron dos compus es un solo renglón: dice quién más lo hizo, abre el suyo y deja escoger con cuál se queda
// el equipo.
import { tambienLoHizoOtro } from '../../../cimientos/panel/comun/avance.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { alDecirQueSi, laQueSeVe, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { PapelConEquipo, PapelEnOtra } from '../../../equipo/entre_compus/comun/papeles.ts';
import { lista } from '../../../equipo/entre_compus/comun/quien.ts';
import type { DeOtra } from '../../../equipo/entre_compus/comun/registros.ts';
import { quienMasLoHizo } from '../../../equipo/entre_compus/renderer/papeles.ts';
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

/** Los de las demás compus entre los que el equipo todavía no escoge. Lo ya aprobado no se quita escogiendo otro. */
function porEscoger(papel: PapelConEquipo): PapelEnOtra[] {
  if (soloVer || auxiliarEnEquipo() || yaCerrada() || papel.hecho_aqui) return [];
  const { otros, escogida } = quienMasLoHizo(papel);
  const yaSeSabe = escogida || [papel, ...otros].some(({ estado }) => estado === 'revisado');
  return yaSeSabe ? [] : otros;
}

/** Antes que nada se escoge uno: cada uno se abre donde se escoge. */
export const faltaEscoger = (papel: PapelConEquipo): boolean => porEscoger(papel).length > 0;

function version(
  papel: PapelConEquipo,
  a: string | null,
  de: string,
  abrir: HTMLElement | false,
): HTMLElement {
  const caja = nodo('div', 'version');
  caja.role = 'group';
  caja.ariaLabel = conMayuscula(de);
  const escoger = botonQuedarse(papel, a, de, boton('boton-vidrio', 'Escoger éste'));
  return con(
    caja,
    nodo('p', 'version-de', conMayuscula(de)),
    con(nodo('div', 'bloque-botones'), abrir, escoger),
  );
}

const abrirElDe = (suyo: PapelEnOtra) => lista(suyo.legajo).length > 0 && botonAbrirDeOtra(suyo);

/** Lado a lado, para compararlos. */
function lasVersiones(papel: PapelConEquipo, otros: readonly PapelEnOtra[]): HTMLElement[] {
  const { suyo } = papel;
  const quienes = otros.map(({ deOtra, estado }) => tambienLoHizoOtro(deOtra.quien, estado));
  return [
    nodo('p', 'nota-papel', `${quienes.join(' ')} Escoge con cuál se queda el equipo.`),
    con(
      nodo('div', 'versiones'),
      suyo
        ? version(papel, suyo.deOtra.compu, elDe(suyo.deOtra), abrirElDe(suyo))
        : version(papel, null, 'el de esta compu', botonAbrir(papel)),
      ...otros.map(otro => version(papel, otro.deOtra.compu, elDe(otro.deOtra), abrirElDe(otro))),
    ),
  ];
}

/** Vacío si nadie más lo hizo. */
export function tambienLoHizo(papel: PapelConEquipo): HTMLElement[] {
  const versiones = porEscoger(papel);
  if (versiones.length > 0) return lasVersiones(papel, versiones);
  const { suyo } = papel;
  if (soloVer)
    return (papel.tambien ?? []).map(({ quien, estado }) =>
      nodo('p', 'nota nota-papel', tambienLoHizoOtro(quien ?? 'otra compu', estado)),
    );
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
