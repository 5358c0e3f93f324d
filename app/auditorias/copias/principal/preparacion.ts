// La preparación de las carpetas de una auditoría nueva: si se corta al cerrar, al abrir sigue.

import { join } from 'node:path';
import { Falta, Roto } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { PorPreparar } from '../comun/registros.ts';

const texto = (valor: unknown) => (typeof valor === 'string' && valor ? valor : null);

function cortadaDe(leido: unknown): PorPreparar | null {
  const { trabajo, cliente, equipo, legajo } = esRegistro(leido) ? leido : {};
  return typeof trabajo === 'string'
    ? {
        trabajo: comoTrabajo(trabajo),
        cliente: texto(cliente),
        equipo: texto(equipo),
        legajo: texto(legajo),
      }
    : null;
}

export function crearPreparacion({
  datos,
  registro,
  abierta,
  abrirAuditoria,
}: Pick<Base, 'abierta' | 'datos' | 'registro'> & { abrirAuditoria: (trabajo: string) => void }) {
  const cuaderno = crearCuaderno(join(datos, 'copia_alta.json'), cortadaDe);
  /** No poder apuntarla no la detiene. */
  const apuntar = (cambio: (antes: PorPreparar | null) => PorPreparar | null) =>
    cuaderno.cambiar(cambio).then(
      () => null,
      () => null,
    );

  const respuestas = {
    empiezaPreparacion: (datos: PorPreparar) => apuntar(() => cortadaDe(datos)),
    /** La de otra auditoría, que pudo empezar después, se queda. */
    terminaPreparacion: (trabajo: string) =>
      apuntar(antes => (antes?.trabajo === trabajo ? null : antes)),
    async preparacionCortada(): Promise<PorPreparar | null> {
      const cortada = await cuaderno.leer().catch(() => null);
      if (!cortada) return null;
      try {
        await registro.exigirAlta(cortada.trabajo);
      } catch (error) {
        if (error instanceof Falta || error instanceof Roto) await apuntar(() => null);
        return null;
      }
      if (abierta() !== cortada.trabajo) abrirAuditoria(cortada.trabajo);
      return cortada;
    },
  };
  return {
    respuestas,
    enPreparacion: async () => (await cuaderno.leer().catch(() => null))?.trabajo ?? null,
  };
}
