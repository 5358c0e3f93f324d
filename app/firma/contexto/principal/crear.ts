// El tamaño de la empresa, que contesta una persona, y lo que se junta solo de las demás auditorías: lo que el despacho suele
// encontrar en su giro y cómo enseñó a hacer sus papeles.

import type { AuditListEntry } from '../../../cimientos/nucleo/comun/registros.ts';
import { abiertosDe, enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA } from '../../../cimientos/nucleo/principal/reloj.ts';
import { type EnEsta, enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { leerNegativa } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { contexto } from '../comun/puente.ts';

type Piezas = Pick<Base, 'abierta' | 'anotar' | 'programa'> & {
  enEsta: EnEsta;
  registro: Pick<Base['registro'], 'leerAlta'>;
  auditorias: () => Promise<readonly AuditListEntry[]>;
};

const CADA = 6 * HORA;
const LIMITE = 120_000;

export function crearContexto({ abierta, anotar, enEsta, auditorias, ...piezas }: Piezas) {
  const respuestas: Respuestas<typeof contexto> = {
    async ponerTamano(pedido) {
      const ejercicio = enUnRenglon(pedido?.ejercicio, 4);
      if (!pedido?.trabajo || !ejercicio) return { error: 'Primero elige una auditoría.' };
      const estrato = String(pedido.estrato ?? '');
      if (!/^\d{1,2}$/.test(estrato)) return { error: 'Elige uno de los tamaños.' };
      const quien = enUnRenglon(pedido.quien, 120);
      const args = ['tamano', '--estrato', estrato, ...(quien ? ['--quien', quien] : [])];
      const { error } = await enEsta(pedido, 'sector.py', [...args, '--ejercicio', ejercicio]);
      return error === undefined ? { ok: true } : { error };
    },
  };

  const vistas = new Map<string, number>();

  /**
   * De las demás auditorías sólo se toma el área y la clase de cada hallazgo, y de sus instructivos, lo que no nombra a nadie;
   * nada sale de esta compu.
   */
  async function aprender(): Promise<void> {
    const trabajo = abierta();
    if (!trabajo || Date.now() - (vistas.get(trabajo) ?? -CADA) < CADA) return;
    vistas.set(trabajo, Date.now());
    const otras = (await auditorias()).filter(
      una => una.trabajo !== trabajo && !una.prueba && !una.ejemplo,
    );
    // Con su disco desconectado, una no deja de haber enseñado lo suyo.
    const seLeen = otras.filter(una => una.existe && !una.falla);
    const ausentes = otras.filter(una => !seLeen.includes(una));
    const correr = async (ejercicio: string | null, args: string[], programa = 'sector.py') => {
      const { codigo, salida } = await enElAno(trabajo, ejercicio, () =>
        piezas.programa(programa, args, { cwd: trabajo, limite: LIMITE }),
      );
      if (codigo !== 0) anotar(`${programa} ${args[0]}: ${leerNegativa(salida).error}`);
    };
    // Lo aprendido es de la empresa; cuántos trabajan en ella, de cada año.
    const anos = await abiertosDe(trabajo, await piezas.registro.leerAlta(trabajo));
    const suyas = [
      ...seLeen.flatMap(({ trabajo }) => ['--trabajo', trabajo]),
      ...ausentes.map(({ trabajo }) => `--ausente=${trabajo}`),
    ];
    await correr(anos.at(-1) ?? null, ['aprendido', '--guardar', '--json', ...suyas]);
    await correr(anos.at(-1) ?? null, ['de_otras', '--json', ...suyas], 'mejoras.py');
    for (const ano of anos) await correr(ano, ['tamano', '--json']);
  }
  return { respuestas, aprender };
}
