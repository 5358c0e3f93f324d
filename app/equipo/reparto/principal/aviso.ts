// «Avísale a tu equipo»: una carta que se ofrece una sola vez por auditoría. La copia y la manda una persona.
import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { nombreDelLegajo } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { ejercicioDe } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { reparto as tabla } from '../comun/puente.ts';

const seMando = (trabajo: string) => join(trabajo, '_control', 'aviso_al_equipo.json');

export function crearAvisoAlEquipo({
  conocida,
  programa,
  registro,
}: Pick<Base, 'conocida' | 'programa' | 'registro'>): Pick<
  Respuestas<typeof tabla>,
  'avisoAlEquipo' | 'avisoAlEquipoMandado'
> {
  return {
    async avisoAlEquipo(quien, trabajo) {
      if (!conocida(trabajo)) return null;
      // Si algo no contesta, falla y se pide otra vez: sin aviso que mandar, el botón ya no saldría.
      const mandado = await puerta.leerJson(seMando(trabajo));
      if (esRegistro(mandado) && mandado.mandado) return null;
      const alta = await registro.exigirAlta(trabajo);
      const ejercicio = ejercicioDe(trabajo, alta);
      const { salida, codigo } = await programa('pedir_al_equipo.py', [
        'aviso',
        '--auditoria',
        alta.empresa ?? '',
        '--quien',
        enUnRenglon(quien, 120),
        '--ejercicio',
        ejercicio ?? '',
        '--legajo',
        ejercicio ? nombreDelLegajo(alta, ejercicio) : '',
        '--json',
      ]);
      const dicho = codigo === 0 ? ultimoJson(salida) : null;
      if (!esRegistro(dicho)) throw new Error('no se supo qué decirle al equipo');
      return typeof dicho.texto === 'string' && dicho.texto ? { texto: dicho.texto } : null;
    },
    async avisoAlEquipoMandado(trabajo) {
      if (!conocida(trabajo)) return false;
      const dicho = { mandado: new Date().toISOString() };
      await puerta.escribir(seMando(trabajo), `${JSON.stringify(dicho, null, 1)}\n`);
      return true;
    },
  };
}
