// Lo que decide el socio que firma lo anota el plugin, que comprueba con su cuenta que es él.
import type { EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { delSocio, Quedo } from '../comun/puente.ts';

const RAZON = 1500;
const SALIDAS: readonly unknown[] = ['sustantivo', 'salvedad', 'no_aceptar'];

interface Decide {
  ejercicio: string;
  razon?: string;
  vio: string | null;
}

export function crearDelSocio({ enEsta }: { enEsta: EnEsta }): Respuestas<typeof delSocio> {
  async function decidir(pedido: Decide, programa: string, args: string[]): Promise<Quedo> {
    const { dicho, error } = await enEsta(pedido, programa, [
      ...args,
      `--razon=${enUnRenglon(pedido.razon, RAZON)}`,
      `--vio=${enUnRenglon(pedido.vio, 64)}`,
      `--ejercicio=${enUnRenglon(pedido.ejercicio, 20)}`,
    ]);
    if (error !== undefined) return { error };
    const paraElAsistente = dicho.para_el_asistente;
    return {
      ok: true,
      mensaje: String(dicho.mensaje ?? ''),
      ...(typeof paraElAsistente === 'string' && { paraElAsistente }),
    };
  }

  return {
    async marchaSocio(pedido) {
      const como = pedido?.como;
      if (como !== 'asi' && como !== 'aparta')
        return { error: 'Di si concluyes como su papel o te apartas.' };
      return decidir(pedido, 'marcha.py', ['socio', `--como=${como}`]);
    },
    incorreccionesConcluir: pedido => decidir(pedido, 'incorrecciones.py', ['concluir']),
    async auditableDecidir(pedido) {
      const salida = pedido?.salida;
      if (!SALIDAS.includes(salida)) return { error: 'Elige una de las tres salidas.' };
      return decidir(pedido, 'auditable.py', ['decidir', `--salida=${salida}`]);
    },
  };
}
