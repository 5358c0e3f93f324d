// La preparación de las carpetas de una auditoría nueva: si se corta al cerrar, al abrir sigue.

import { join } from 'node:path';
import { Falta, Roto } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { partesDe, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import type { PorPreparar, PorRetomar } from '../comun/registros.ts';

const texto = (valor: unknown) => (typeof valor === 'string' && valor ? valor : null);

function cortadaDe(leido: unknown): PorPreparar | null {
  const { trabajo, cliente, equipo, legajo } = esRegistro(leido) ? leido : {};
  return typeof trabajo === 'string'
    ? {
        trabajo: trabajo as Trabajo,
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
}: Pick<Base, 'abierta' | 'datos' | 'registro'> & {
  abrirAuditoria: (trabajo: string, ejercicio: string | null) => void;
}) {
  const cuaderno = crearCuaderno(join(datos, 'copia_alta.json'), cortadaDe);
  /** Las que no se han cortado: desde que empezaron, la aplicación sigue abierta. */
  const siguen = new Set<Trabajo>();
  /** No poder apuntarla no la detiene. */
  const apuntar = (cambio: (antes: PorPreparar | null) => PorPreparar | null) =>
    cuaderno.cambiar(cambio).then(
      () => null,
      () => null,
    );

  const respuestas = {
    empiezaPreparacion(datos: Omit<PorPreparar, 'trabajo'> & { trabajo: string }) {
      const trabajo = enSuAno(datos.trabajo);
      siguen.add(trabajo);
      return apuntar(() => cortadaDe({ ...datos, trabajo }));
    },
    /** La de otra auditoría, que pudo empezar después, se queda. */
    terminaPreparacion: (trabajo: string) =>
      apuntar(antes => (antes?.trabajo === enSuAno(trabajo) ? null : antes)),
    async preparacionCortada(): Promise<PorRetomar | null> {
      const cortada = await cuaderno.leer().catch(() => null);
      if (!cortada) return null;
      const { carpeta, ejercicio } = partesDe(cortada.trabajo);
      try {
        await registro.exigirAlta(carpeta);
      } catch (error) {
        if (error instanceof Falta || error instanceof Roto) await apuntar(() => null);
        return null;
      }
      // También si de ella quedó a la vista otro año: al acabar, la persona entra a éste.
      const seVe =
        abierta() === carpeta &&
        (ejercicio === null || (await registro.ejercicioEnVista(carpeta)) === ejercicio);
      if (!seVe) abrirAuditoria(carpeta, ejercicio);
      return { ...cortada, ...(siguen.has(cortada.trabajo) && { sigue: true }) };
    },
  };
  return {
    respuestas,
    async enPreparacion() {
      const trabajo = (await cuaderno.leer().catch(() => null))?.trabajo;
      return trabajo ? { trabajo, sigue: siguen.has(trabajo) } : null;
    },
  };
}
