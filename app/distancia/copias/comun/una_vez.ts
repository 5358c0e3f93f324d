// Un papel que hicieron varias compus viene en la copia de cada una: al sumarlas se cuenta una vez, como al abrirlas.
import { cualEs } from '../../../agenda/agenda/comun/cual_es.ts';
import { masNueva } from '../../../agenda/agenda/comun/mas_nueva.ts';
import { comoBloque } from '../../../agenda/semana/comun/leer.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { llavePapel, valeMas } from '../../../cimientos/panel/comun/avance.ts';
import type { CopyEntry, CopySummary, PapelEmpezado } from './registros.ts';
import { resumenDe } from './resumen.ts';
import { sinElPapel } from './ya_decidido.ts';

/** Una copia de otra versión puede no traerlos. */
const registros = <R>(dicho: readonly R[] | undefined): R[] =>
  Array.isArray(dicho) ? dicho.filter(esRegistro as (uno: unknown) => boolean) : [];

type Cuentas = Readonly<Record<string, unknown>>;

function sin(resumen: CopySummary, sobran: readonly PapelEmpezado[]): CopySummary {
  const semana = comoBloque(resumen.semana);
  const bajar = (cuentas: Cuentas) =>
    Object.fromEntries(
      Object.entries(cuentas).map(([cual, cuenta]) => {
        const menos = sobran.filter(({ en }) => textos(en).includes(cual)).length;
        return [cual, typeof cuenta === 'number' ? Math.max(0, cuenta - menos) : cuenta];
      }),
    );
  const firma = sobran
    .filter(({ en }) => textos(en).includes('por_aprobar'))
    .reduce((queda, { nombre }) => queda && sinElPapel(queda, nombre), semana?.firma);
  return {
    ...resumen,
    ...(resumen.avance && { avance: bajar(resumen.avance as Cuentas) }),
    ...(resumen.te_espera && { te_espera: bajar(resumen.te_espera as Cuentas) }),
    ...(semana && firma && { semana: { ...semana, firma } }),
  };
}

type DeUna = { copia: CopyEntry; papel: PapelEmpezado };

const como = ({ en, desde }: PapelEmpezado) => {
  const cuentas = textos(en);
  const hecho = cuentas.includes('terminados') ? 'listo' : '';
  return { estado: cuentas.includes('aprobados') ? 'revisado' : hecho, desde };
};

/** El que ya se empezó; entre iguales, el de `esta` compu y, si no es de ella, el que vale. */
function vale(uno: DeUna, ya: DeUna, esta: string | null | undefined): boolean {
  const sinEmpezar = ya.papel.sin_empezar === true;
  if ((uno.papel.sin_empezar === true) !== sinEmpezar) return sinEmpezar;
  return (
    uno.copia.compu === esta ||
    (ya.copia.compu !== esta && valeMas(como(uno.papel), como(ya.papel)))
  );
}

/** `esta`: la compu de quien mira. En el panel de una suya vale el que hizo ella. */
export function cadaPapelUnaVez<C extends CopyEntry>(
  copias: readonly C[],
  esta?: string | null,
): C[] {
  const cual = (copia: C, { rubro, nombre }: Pick<PapelEmpezado, 'rubro' | 'nombre'>) =>
    `${cualEs(copia)}:${llavePapel(rubro, String(nombre))}`;
  const cuentan = copias.filter(({ error, quitada }) => !error && !quitada).toSorted(masNueva);
  const valen = new Map<string, { copia: C; papel: PapelEmpezado }>();
  for (const copia of cuentan)
    for (const papel of registros(resumenDe(copia).empezados)) {
      const ya = valen.get(cual(copia, papel));
      if (!ya || vale({ copia, papel }, ya, esta)) valen.set(cual(copia, papel), { copia, papel });
    }
  // La más nueva sabe cuáles ya no están en el alcance.
  const nuevas = new Map(cuentan.toReversed().map(copia => [cualEs(copia), copia]));
  const salieronDe = (copia: C) => registros(resumenDe(nuevas.get(cualEs(copia))!).salieron);
  for (const copia of nuevas.values())
    for (const papel of salieronDe(copia)) valen.delete(cual(copia, papel));
  return copias.map(copia => {
    if (!cuentan.includes(copia)) return copia;
    const resumen = resumenDe(copia);
    const yaSabe = registros(resumen.salieron).map(papel => cual(copia, papel));
    const sobran = [
      ...registros(resumen.empezados).filter(
        papel => valen.get(cual(copia, papel))?.copia !== copia,
      ),
      // Una compu apagada los sigue contando, también los que nadie empezó.
      ...salieronDe(copia)
        .filter(papel => !yaSabe.includes(cual(copia, papel)))
        .map(papel => ({ ...papel, en: ['papeles'] })),
    ];
    return sobran.length > 0 ? { ...copia, resumen: sin(resumen, sobran) } : copia;
  });
}
