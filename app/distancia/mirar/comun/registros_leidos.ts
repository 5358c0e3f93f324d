// De los registros que trae una copia, lo que se enseña de las tomas físicas y de la forma de lo aprobado.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import type { TomaDeCopia } from './registros.ts';

const texto = (valor: unknown) => (typeof valor === 'string' ? valor : '');
const cuenta = (valor: unknown, sinElla: number) =>
  typeof valor === 'number' && valor !== 0 ? valor : sinElla;

/** Sólo lo que viaja al celular: qué se cuenta y cuánto va, nunca sus diferencias. */
export function tomaDeLaCopia(dicho: unknown): TomaDeCopia[] | null {
  const tomas = registros(esRegistro(dicho) ? dicho.tomas : null).flatMap((toma): TomaDeCopia[] => {
    const { id, tipo, titulo } = toma;
    if (!id) return [];
    const suya = { id: String(id), fecha: texto(toma.fecha) || null };
    if (tipo === 'arqueo')
      return [
        {
          ...suya,
          tipo,
          titulo: texto(titulo) || 'Arqueo de caja',
          contado: toma.contado === true,
        },
      ];
    if (tipo !== 'inventario') return [];
    const renglones = registros(toma.renglones);
    const contados = renglones.filter(({ contado }) => contado).length;
    return [
      {
        ...suya,
        tipo,
        titulo: texto(titulo) || 'Toma física',
        total: cuenta(toma.total, renglones.length),
        contados: cuenta(toma.contados, contados),
      },
    ];
  });
  return tomas.length > 0 ? tomas : null;
}

/** Con qué forma está cada papel en el legajo, por «rubro|papel». */
export function formasDelLegajo(dicho: unknown, ejercicio: string): Record<string, string> {
  const suyo = esRegistro(dicho) ? dicho[ejercicio] : null;
  const entradas = Array.isArray(suyo) ? suyo : Object.values(esRegistro(suyo) ? suyo : {});
  const formas: Record<string, string> = {};
  for (const { tipo, de, derivado } of registros(entradas)) {
    const forma = esRegistro(derivado) ? derivado.forma : null;
    // «Arqueo de caja (500)».
    const [, papel, rubro] = /^(.*) \((.*)\)$/s.exec(texto(de)) ?? [];
    if (tipo === 'papel' && forma && papel !== undefined)
      formas[`${rubro}|${papel}`] = String(forma);
  }
  return formas;
}
