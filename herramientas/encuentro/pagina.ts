// Lo que se halló, para quien no hace programas: qué funciona, qué no, y qué quiere decir para el trabajo.
import type { Encuentro } from './encuentro.ts';

export function enPagina({ version, suplente, hallado, contado }: Encuentro, archivo: string) {
  const bien = hallado.filter(uno => uno.bien === true);
  const mal = hallado.filter(uno => uno.bien === false);
  const sinSaber = hallado.filter(uno => uno.bien === null);
  const parte = (titulo: string, renglones: string[]) =>
    renglones.length > 0 ? [titulo, ...renglones.map(uno => `  · ${uno}`), ''] : [];
  const quien = suplente ? 'El suplente de Claude Code' : `Claude Code ${version ?? ''}`.trim();
  const resumen =
    mal.length > 0
      ? `${quien} no hace todo lo que Varemo espera de él.`
      : sinSaber.length > 0
        ? `${quien} hace lo que se alcanzó a probar.`
        : `${quien} hace todo lo que Varemo espera de él${suplente ? '' : ': puedes trabajar'}.`;
  return [
    resumen,
    '',
    ...parte(
      'No funciona',
      mal.map(
        uno => `${uno.que}. ${uno.sinEso}${uno.dicho ? `\n    Se vio esto: ${uno.dicho}` : ''}`,
      ),
    ),
    ...parte(
      'No se supo',
      sinSaber.map(uno => uno.que),
    ),
    ...parte(
      'Funciona',
      bien.map(uno => uno.que),
    ),
    ...(suplente ? ['Del Claude Code de verdad todavía no se sabe nada: aquí no está.'] : []),
    ...(contado && !suplente
      ? [
          `Lo que contó quedó en ${archivo}`,
          'Es de una auditoría inventada, sin tu cuenta, tu nombre ni tus carpetas. Mándaselo a quien hace Varemo.',
        ]
      : []),
  ].join('\n');
}
