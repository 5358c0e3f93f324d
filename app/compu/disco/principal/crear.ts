// Si el disco de esta compu está protegido. Sólo se lee: prenderlo es de la persona.
import { join } from 'node:path';
import type { Escritorio } from '../../../../escritorio/tipos.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { correrCorto } from '../../../cimientos/programas/principal/corto.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { disco } from '../comun/puente.ts';
import { ajustes, deFdesetup, posponer, vista } from '../comun/vista.ts';

interface Piezas {
  sistema: Pick<Sistema, 'plataforma' | 'datos'>;
  registro: Pick<Registro, 'auditoriasDeLaCompu'>;
  escritorio: Pick<Escritorio, 'abrirConSuPrograma'>;
  /** Donde están las copias que se bajaron de las auditorías que llevan otras compus. */
  copias: () => string;
  correr?: typeof correrCorto;
  ahora?: () => number;
}

const LIMITE = 5000;

export function crearDisco(piezas: Piezas): Respuestas<typeof disco> {
  const { sistema, registro, escritorio, correr = correrCorto, ahora = Date.now } = piezas;
  const { plataforma, datos } = sistema;
  const cuaderno = crearCuaderno(join(datos, 'disco.json'), leido => ({
    hasta: esRegistro(leido) && typeof leido.hasta === 'string' ? leido.hasta : null,
  }));

  async function leer() {
    if (plataforma !== 'darwin') return 'no_se';
    const { codigo, salida } = await correr('/usr/bin/fdesetup', ['status'], LIMITE);
    return codigo === 0 ? deFdesetup(salida) : 'no_se';
  }

  async function hayCopias(): Promise<boolean> {
    const carpeta = piezas.copias();
    const hay = await puerta.listar(carpeta);
    const encabezados = await Promise.all(
      hay.map(({ nombre }) => puerta.datos(join(carpeta, nombre, 'VISTA.json')).catch(() => null)),
    );
    return encabezados.some(Boolean);
  }

  async function guardaAlgoDeClientes(): Promise<boolean> {
    const suyas = await registro.auditoriasDeLaCompu();
    return suyas.some(({ alta }) => !alta.prueba) || hayCopias().catch(() => false);
  }

  return {
    async disco() {
      const estado = await leer();
      const { hasta } = await cuaderno.leer().catch(() => ({ hasta: null }));
      const guardaDatos = estado === 'apagado' && (await guardaAlgoDeClientes());
      return vista(plataforma, estado, { guardaDatos, hasta, ahora: ahora() });
    },
    async abrirDisco() {
      const donde = ajustes(plataforma);
      return donde !== null && (await escritorio.abrirConSuPrograma(donde));
    },
    async posponerDisco() {
      const hasta = posponer(ahora());
      try {
        await cuaderno.cambiar(() => ({ hasta }));
        return { ok: true as const, hasta };
      } catch {
        return { error: 'No se pudo guardar; intenta otra vez.' };
      }
    },
  };
}
