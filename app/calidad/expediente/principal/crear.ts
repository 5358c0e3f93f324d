// El expediente de la herramienta, armado con las auditorías de esta compu y las copias que ve, y lo que el despacho
// decide de cada versión.

import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { CloudConfig, CuentaLeida } from '../../../cimientos/nube/comun/registros.ts';
import type { MandarEscrito } from '../../../cimientos/nube/principal/escrito.ts';
import { fallo } from '../../../cimientos/nube/principal/pedir.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import {
  carpetaPasajera,
  escribirEnteroYa,
  leerJsonYa,
} from '../../../cimientos/nucleo/principal/archivos.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { enWord, type Guardar } from '../../../cimientos/panel/principal/guardar.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { cualquieraDe } from '../../../cimientos/texto/comun/enumerar.ts';
import type { expediente as tabla } from '../comun/puente.ts';
import type { Expediente } from '../comun/vista.ts';

const RUTA = '/v1/despacho/expediente';
const NO_SE_ARMO = 'No se pudo armar el expediente.';
const LARGO = 1500;

interface Piezas {
  programa: CorrerPrograma;
  guardar: Guardar;
  configNube: () => Promise<CloudConfig | null>;
  mandarEscrito: MandarEscrito;
  ultimaCuenta: () => CuentaLeida | null;
  /** Las de esta compu que se dejan leer. */
  auditorias: () => Promise<readonly { trabajo: string; alta: Alta }[]>;
  /** Las carpetas de todas. */
  conocidas: () => readonly string[];
  /** Donde están las copias que se bajaron. */
  copias: () => string;
  /** La de la herramienta que se usa hoy. */
  version: () => string;
}

function lasCopias(carpeta: string): string[] {
  try {
    return readdirSync(carpeta, { withFileTypes: true })
      .filter(una => una.isDirectory())
      .map(({ name }) => join(carpeta, name))
      .filter(una => leerJsonYa(join(una, 'VISTA.json')) !== null);
  } catch {
    // Esta compu no ve copias de nadie.
    return [];
  }
}

export function crearExpediente(piezas: Piezas): Respuestas<typeof tabla> {
  const { programa, guardar, configNube } = piezas;
  let deAprobaciones: string | null = null;

  /** Lo que el despacho decidió, como lo dijo la nube la última vez. */
  function aprobaciones(): string[] {
    const dicho = piezas.ultimaCuenta()?.datos?.expediente;
    if (!esRegistro(dicho) || !Array.isArray(dicho.aprobaciones)) return [];
    const quien_aprueba = cualquieraDe(textos(dicho.quien_aprueba)) || null;
    try {
      deAprobaciones ??= join(carpetaPasajera(), 'expediente.json');
      const { aprobaciones: suyas } = dicho;
      escribirEnteroYa(deAprobaciones, JSON.stringify({ aprobaciones: suyas, quien_aprueba }));
      return ['--aprobacion', deAprobaciones];
    } catch {
      // Sin lugar en el disco, el expediente sale sin lo que se ha decidido.
      return [];
    }
  }

  async function deDonde(): Promise<string[]> {
    const leidas = await piezas.auditorias();
    const suyas = leidas.filter(({ alta }) => !alta.prueba && !alta.ejemplo);
    const seLeyeron = new Set(leidas.map(({ trabajo }) => trabajo));
    const ausentes = piezas.conocidas().filter(una => !seLeyeron.has(una));
    return [
      ...suyas.flatMap(({ trabajo }) => ['--trabajo', trabajo]),
      // Junto a su opción no cuenta como carpeta que el programa lea: la que no contesta no lo detiene.
      ...ausentes.map(una => `--ausente=${una}`),
      ...lasCopias(piezas.copias()).flatMap(copia => ['--vista', copia]),
      ...aprobaciones(),
    ];
  }

  return {
    async expedienteVer() {
      const { codigo, salida } = await programa('expediente.py', [
        'ver',
        '--json',
        ...(await deDonde()),
      ]);
      if (codigo !== 0) return { error: porQueNo(salida, NO_SE_ARMO) };
      return (ultimoJson(salida) as Expediente | null) ?? { error: NO_SE_ARMO };
    },
    async expedienteWord() {
      const { dicho: _, ...hecho } = await guardar(null, {
        titulo: 'Guardar el expediente de Varemo en Word',
        nombre: enWord('El expediente de Varemo'),
        programa: 'expediente.py',
        args: ruta => ['word', '--docx', ruta, '--json'],
        mas: deDonde(),
        noSePudo: 'No se pudo armar el Word.',
      });
      return hecho;
    },
    async aprobarExpediente(dicho) {
      const config = await configNube();
      if (!config) return { error: 'Sin la nube de tu despacho no se puede aprobar Varemo.' };
      const r = await piezas.mandarEscrito(config, RUTA, {
        // Sin haber podido leer el expediente, se decide de la que se usa.
        version: enUnRenglon(dicho?.version, 20) || piezas.version(),
        decision: dicho?.decision === 'aprobada' ? 'aprobada' : 'no_aprobada',
        conclusion: enUnRenglon(dicho?.conclusion, LARGO),
      });
      const quedo = r.codigo === 200 && Array.isArray(r.datos?.aprobaciones);
      return quedo ? { ok: true } : { error: fallo(r, 'No se pudo guardar tu decisión') };
    },
  };
}
