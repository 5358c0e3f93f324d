// Revisar lo que es distinto entre el papel de Varemo y el del equipo, a la manera del suplente: no abre ninguna fuente,
// y así lo deja dicho.
import { join } from 'node:path';
import { anotar, type Paso } from './paso.ts';

const RAZON = 'El asistente suplente no abre las fuentes.';

export function revisarContraElEquipo(pedido: string, plugin: string): readonly Paso[] {
  const programa = `python3 "${join(plugin, 'programas', 'contra_equipo.py')}"`;
  const papeles = [...pedido.matchAll(/^- “(.+)” del rubro (\S+): \d+$/gm)];
  return [
    ...papeles.map(
      ([, papel = '', rubro = '']): Paso => ({
        usa: 'Bash',
        con: { command: `${programa} ver --rubro '${rubro}' --papel '${papel}'` },
        nota: 'Veo qué es distinto.',
        luego(dicho) {
          const { diferencias } = JSON.parse(dicho.trim().split('\n').at(-1)!);
          const dictamenes = (diferencias as { n: number }[]).map(({ n }) => ({
            n,
            quien: 'no_se_sabe',
            razon: RAZON,
          }));
          return [anotar('contra_equipo', 'dictamen', { entrada: { rubro, papel, dictamenes } })];
        },
      }),
    ),
    { dice: 'Ya anoté las diferencias con el equipo. Soy el asistente suplente: no las revisé.' },
  ];
}
