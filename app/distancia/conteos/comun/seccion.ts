// «La toma física y el arqueo», en palabras.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import { cantidad, dinero } from './cifras.ts';
import type { NoAnotado, PhoneArrival, PhoneCountBlock } from './del_celular.ts';
import { clase, ESTADOS, pastillasDe, queEs } from './palabras.ts';
import type {
  CountSection,
  PastillaDeConteo,
  SeccionDeConteos,
  TomaDelEquipo,
  TomaEnLista,
} from './pintado.ts';
import type {
  CountListSummary,
  CountState,
  EstadoDeConteo,
  TeamCountList,
  TipoDeToma,
} from './registros.ts';

export interface ParaLaSeccion {
  celular?: PhoneCountBlock | null;
  llegada?: PhoneArrival | null;
  delEquipo?: readonly TeamCountList[];
}

const VACIO =
  'Todavía no hay nada que contar. Arma la lista de un almacén con el inventario del cliente, o haz un arqueo de caja.';

const tipoDe = ({ tipo }: { tipo?: string }): TipoDeToma =>
  tipo === 'arqueo' ? 'arqueo' : 'inventario';

/** Cómo va un arqueo: lo dice su primera pastilla o, sin ninguna, sus cuentas. */
function comoVaArqueo({ pastillas, contados, con_diferencia }: CountListSummary): EstadoDeConteo {
  const [primera] = pastillas ?? [];
  const difiere = primera ? primera.tono === 'rojo' : con_diferencia;
  if (difiere) return 'diferencia';
  return (primera ? primera.tono === 'ok' : contados) ? 'igual' : 'por_contar';
}

const NO_SE_CONTO = 'No se contó';
const porContarse = (n: number): PastillaDeConteo => ({
  tono: 'warn',
  texto: `${n} por contar`,
  cerrada: `${n} sin contar`,
});

function comoVa(toma: CountListSummary): PastillaDeConteo[] {
  if (toma.pastillas?.length) return pastillasDe(toma.pastillas);
  if (tipoDe(toma) === 'arqueo') {
    const { tono, chip } = ESTADOS[comoVaArqueo(toma)];
    if (tono === 'warn') return [{ tono, texto: chip, cerrada: NO_SE_CONTO }];
    return [{ tono, texto: tono === 'ok' ? 'Cuadra con libros' : chip }];
  }
  const { contados = 0, total, por_contar = 0, con_diferencia = 0, agregados = 0 } = toma;
  const posibles: [cuantos: number, PastillaDeConteo][] = [
    [contados, { tono: 'ok', texto: `${contados} de ${total || contados} contados` }],
    [por_contar, porContarse(por_contar)],
    [con_diferencia, { tono: 'rojo', texto: `${con_diferencia} con diferencia` }],
    [agregados, { tono: '', texto: `${agregados} del almacén` }],
  ];
  return posibles.flatMap(([cuantos, pastilla]) => (cuantos ? [pastilla] : []));
}

function enLista(toma: CountListSummary): TomaEnLista {
  const tipo = tipoDe(toma);
  return {
    id: toma.id,
    tipo,
    titulo: toma.titulo || clase(tipo),
    sub: queEs({ tipo, fecha: toma.fecha }, toma.total ?? 0),
    pastillas: comoVa(toma),
    ultimo: toma.ultimo ?? null,
    abierta: porContar(toma) > 0,
  };
}

const cuentaComo = (toma: CountListSummary, estado: EstadoDeConteo, suyos = 0): number =>
  tipoDe(toma) === 'arqueo' ? Number(comoVaArqueo(toma) === estado) : suyos;
const porContar = (toma: CountListSummary) => cuentaComo(toma, 'por_contar', toma.por_contar);
const conDiferencia = (toma: CountListSummary) =>
  cuentaComo(toma, 'diferencia', toma.con_diferencia);

/** Cuánto le falta a la de otra compu. */
const leFaltan = ({ tipo, total = 0, contados = 0, contado }: TeamCountList): number =>
  tipo === 'arqueo' ? Number(!contado) : total - contados;

const comoSeEscribe = (una: TeamCountList) => (tipoDe(una) === 'arqueo' ? dinero : cantidad);

/** Lo que se contó y no es lo que decían los libros. */
function noCuadran(una: TeamCountList) {
  const escribir = comoSeEscribe(una);
  return (una.cifras ?? []).filter(
    ({ contado, libros }) => libros !== undefined && escribir(contado) !== escribir(libros),
  );
}

/** Lo de una compu que ya no entra sólo se lee aquí. */
function loContado(una: TeamCountList): string {
  const { cifras, contados = 0, contado } = una;
  if (!contados && !contado) return '';
  if (!cifras) return leFaltan(una) > 0 ? '' : 'Sus cifras se quedaron ahí.';
  const escribir = comoSeEscribe(una);
  const difieren = noCuadran(una);
  if (tipoDe(una) === 'arqueo')
    return cifras
      .map(suya =>
        difieren.length > 0
          ? `Se contaron ${escribir(suya.contado)}, y en libros había ${escribir(suya.libros)}.`
          : `Se contaron ${escribir(suya.contado)}, igual que en libros.`,
      )
      .join(' ');
  const agregados = cifras.filter(({ libros }) => libros === undefined);
  const frases = [
    difieren.length > 0
      ? `No cuadra ${enumerar(
          difieren.map(
            uno =>
              `“${uno.que}” (${escribir(uno.contado)} contados y ${escribir(uno.libros)} en libros)`,
          ),
        )}.`
      : 'Lo contado es igual que en libros.',
    agregados.length > 0 &&
      `Además se vio ${enumerar(agregados.map(uno => `“${uno.que}” (${escribir(uno.contado)})`))}.`,
  ];
  return frases.filter(Boolean).join(' ');
}

function deQuien(una: TeamCountList): string {
  const { persona, sin_acceso } = una;
  const quien = persona || 'otra persona del despacho';
  if (!sin_acceso)
    return `La tiene ${quien} en su compu: ahí se ve cómo va y se escribe lo contado.`;
  const luego = leFaltan(una) > 0 ? ': si todavía hace falta contarla, ármala otra vez aquí' : '';
  return [`La tenía ${quien} en una compu que ya no tiene acceso${luego}.`, loContado(una)]
    .filter(Boolean)
    .join(' ');
}

function delEquipo(una: TeamCountList): TomaDelEquipo {
  const { id, titulo, fecha, sin_acceso, total = 0, contados = 0, contado } = una;
  const tipo = tipoDe(una);
  const faltan = leFaltan(una);
  const porHacer = sin_acceso ? '' : 'warn';
  const sinContar = { tono: porHacer, texto: 'Por contar', cerrada: NO_SE_CONTO } as const;
  const pastillas: PastillaDeConteo[] =
    tipo === 'arqueo'
      ? [contado ? { tono: 'ok', texto: 'Contado' } : sinContar]
      : [{ tono: contados > 0 ? 'ok' : '', texto: `${contados} de ${total} contados` }];
  if (tipo !== 'arqueo' && faltan > 0) pastillas.push({ ...porContarse(faltan), tono: porHacer });
  const difieren = sin_acceso ? noCuadran(una).length : 0;
  if (difieren > 0)
    pastillas.push({
      tono: 'rojo',
      texto: tipo === 'arqueo' ? ESTADOS.diferencia.chip : `${difieren} con diferencia`,
    });
  return {
    id: String(id),
    tipo,
    titulo: titulo || clase(tipo),
    sub: `Del equipo · ${queEs({ tipo, ...(fecha && { fecha }) }, total)}`,
    pastillas,
    quien: deQuien(una),
  };
}

const razones = (noAnotados: readonly NoAnotado[]): string =>
  [...new Set(noAnotados.flatMap(({ por_que }) => por_que?.trim().replace(/\.$/, '') || []))]
    .slice(0, 2)
    .join('; ');

function llegadaEnPalabras(llegada: PhoneArrival | null | undefined) {
  if (!llegada || (llegada.n <= 0 && llegada.no.length === 0)) return null;
  const { n, no, t, quien } = llegada;
  const aparte = no.filter(uno => uno.aparte);
  const otraVez = no.filter(uno => !uno.aparte);
  const [cuantas, luego] =
    otraVez.length === 1
      ? ['Algo del celular no se pudo anotar', 'Se vuelve a intentar solo']
      : [
          `${otraVez.length} cosas del celular no se pudieron anotar`,
          'Se vuelven a intentar solas',
        ];
  const frases = [
    n > 0 &&
      `${n === 1 ? 'Llegó' : 'Llegaron'} del celular${quien ? ` de ${quien}` : ''}: ${plural(n, 'renglón', 'renglones')}.`,
    aparte.length > 0 &&
      `Llegó algo del celular que ya no tiene dónde ir: ${razones(aparte)}. Quedó aparte en esta auditoría, sin perderse.`,
    otraVez.length > 0 && `${cuantas}: ${razones(otraVez)}. ${luego}.`,
  ];
  return {
    tono: no.length > 0 ? ('warn' as const) : ('ok' as const),
    t,
    texto: frases.filter(Boolean).join(' '),
  };
}

function cuentaDe(tomas: readonly CountListSummary[], delEquipo: number): PastillaDeConteo {
  const sumar = (cual: (toma: CountListSummary) => number) =>
    tomas.reduce((suma, toma) => suma + cual(toma), 0);
  const [difieren, faltan] = [sumar(conDiferencia), sumar(porContar)];
  if (tomas.length === 0)
    return delEquipo > 0
      ? { tono: 'azul', texto: `${delEquipo} del equipo` }
      : { tono: '', texto: 'Nada todavía' };
  if (difieren > 0) return { tono: 'rojo', texto: `${difieren} con diferencia` };
  if (faltan > 0) return porContarse(faltan);
  return { tono: 'ok', texto: 'Todo contado' };
}

export function paraLaSeccion(
  estado: CountState | null | undefined,
  { celular = null, llegada, delEquipo: otras = [] }: ParaLaSeccion = {},
): CountSection {
  if (!estado || estado.prendida === false || estado.apagada) return { prendida: false };
  const tomas = estado.tomas ?? [];
  const seLlama = (una: TeamCountList | CountListSummary) =>
    `${tipoDe(una)}|${plano(una.titulo ?? '')}`;
  const siguen = new Set([...tomas, ...otras.filter(una => !una.sin_acceso)].map(seLlama));
  // La que se quedó a medias en una compu que ya no entra sale hasta que alguien la arma otra vez.
  const seArmo = (una: TeamCountList) =>
    una.sin_acceso && leFaltan(una) > 0 && siguen.has(seLlama(una));
  const suyas = otras.filter(una => una.id && !seArmo(una)).map(delEquipo);
  const arqueos = tomas.filter(toma => tipoDe(toma) === 'arqueo').length;
  const listas = tomas.length - arqueos;
  const resumen = [
    listas > 0 && plural(listas, 'lista para contar', 'listas para contar'),
    arqueos > 0 && plural(arqueos, 'arqueo', 'arqueos'),
  ];
  const enPantalla = tomas.map(enLista);
  // Lo de otra compu no se escribe en ésta: a quien no cuenta con su celular no se le pide.
  const soloDeOtras = tomas.length === 0 && suyas.length > 0;
  return {
    prendida: true,
    cuenta: cuentaDe(tomas, suyas.length),
    resumen: resumen.filter(Boolean).join(' y '),
    tomas: enPantalla,
    delEquipo: suyas,
    celular: soloDeOtras && !celular?.puede ? null : celular,
    llegada: llegadaEnPalabras(llegada),
    vacio: tomas.length + suyas.length === 0 ? VACIO : null,
    abiertas: enPantalla.some(({ abierta }) => abierta),
  } satisfies SeccionDeConteos;
}
