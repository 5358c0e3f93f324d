// Las revisiones de un papel que no hizo, a la manera del suplente: recorre el camino completo, no juzga nada y así lo deja
// dicho.
import { join } from 'node:path';
import { anotar, type Paso } from './paso.ts';

const SOY = 'El asistente suplente no lo revisó de verdad';

const DICE = {
  lector: { entiende: true, hizo: SOY, salio: SOY, concluyo: SOY },
  abogado: { revisado: SOY, hallazgos: [] },
};

export function revisarDesdeFuera(
  quien: keyof typeof DICE,
  papel: string,
  rubro: string,
  plugin: string,
): readonly Paso[] {
  const programa = `python3 "${join(plugin, 'programas', `${quien}.py`)}"`;
  return [
    {
      usa: 'Bash',
      con: { command: `${programa} encargo --rubro '${rubro}' --papel '${papel}'` },
      nota: 'Preparo el encargo.',
      luego(dicho) {
        const { version } = JSON.parse(dicho.trim().split('\n').at(-1)!);
        const entrada = { rubro, papel, version, ...DICE[quien] };
        return [
          { usa: 'mcp__plugin_varemo_papeles__leer_entregado', con: { papel, rubro } },
          anotar(quien, 'anotar', { entrada }),
          { dice: `Ya quedó anotado lo de “${papel}”. ${SOY}.` },
        ];
      },
      siFalla: porque => [{ dice: porque }],
    },
  ];
}
