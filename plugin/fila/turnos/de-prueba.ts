// Una auditoría con su fila aparte y un asistente de tres renglones, para las pruebas de la fila.
import assert from 'node:assert/strict';
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pausa } from 'node:timers/promises';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../app/cimientos/nucleo/principal/lugares.ts';
import { paciencia } from '../../../escritorio/paciencia.mjs';
import { programa } from '../../de-prueba.ts';

const todas = carpetaPasajera();

/** Lo que es de la plática desde donde se lanza un papel no debe llegarle a quien lo hace. */
const DEL_CHAT = 'del chat';
const SIN_LO_AJENO = `case "$VAREMO_COMPACT $VAREMO_ESPERA" in *"${DEL_CHAT}"*) exit 9;; esac`;

/**
 * `asistente` es lo que hace el que escribe el papel, en `sh`; `{mesa}` es donde lo deja. `conOtra` es la
 * carpeta de una fila que ya existe.
 */
export function armarFila(papeles: readonly string[], asistente: string, conOtra?: string) {
  const casa = mkdtempSync(join(todas, 'fila-'));
  const en = (...partes: string[]) => join(casa, ...partes);
  const fila = conOtra ?? en('fila');
  const trabajo = en('trabajo');
  for (const una of ['cliente', 'equipo', 'fila']) mkdirSync(en(una));
  const guion = asistente
    .replaceAll('{mesa}', '_control/corridas/$VAREMO_CORRIDA/mesa')
    .replaceAll('{plugin}', join(RAIZ, 'plugin'));
  // Empieza en sus borradores.
  writeFileSync(
    en('asistente'),
    `#!/bin/sh\n${SIN_LO_AJENO}\ncat > /dev/null\ncd '${trabajo}'\n${guion}\n`,
  );
  chmodSync(en('asistente'), 0o755);
  const sesion = { ajustes: { sandbox: {} }, entorno: {} };
  writeFileSync(
    en('vedado.json'),
    JSON.stringify({ aplicacion: [], auditorias: [{ trabajo, carpetas: [], sesion }] }),
  );
  const entorno = {
    VAREMO_FILA: fila,
    VAREMO_CLAUDE: en('asistente'),
    VAREMO_VEDADO_AL_DIA: en('vedado.json'),
    VAREMO_COMPACT: DEL_CHAT,
    VAREMO_ESPERA: DEL_CHAT,
  };
  const correr = (nombre: string, args: readonly string[], entrada?: unknown) => {
    const { falla, dicho } = programa(nombre, args, { cwd: trabajo, entorno, entrada });
    if (falla) throw new Error(falla);
    return dicho;
  };
  const datos = {
    empresa: 'Añil',
    ejercicio: '2026',
    cliente: en('cliente'),
    equipo: en('equipo'),
  };
  const alta = Object.entries({ ...datos, trabajo }).flatMap(([c, valor]) => [`--${c}`, valor]);
  programa('alta.py', ['guardar', ...alta]);
  correr('avance.py', ['alcance', '--desde', '-'], {
    rubros: [{ clave: '500', nombre: 'Bancos' }],
    papeles: papeles.map(nombre => ({ rubro: '500', nombre })),
  });
  const leer = (...partes: string[]) => JSON.parse(readFileSync(en(...partes), 'utf8'));
  return {
    trabajo,
    entorno,
    carpeta: fila,
    correr,
    fila: (...args: string[]) => correr('fila.py', args),
    /** Da un pase y contesta si ya no queda ningún papel. */
    vacia() {
      const { corriendo, esperan } = correr('fila.py', ['despachar']);
      return corriendo.length + esperan.length === 0;
    },
    /** Lo que la aplicación dice de esta compu. */
    decir: (nombre: 'compu' | 'limites', dato: object) =>
      writeFileSync(join(fila, `${nombre}.json`), JSON.stringify(dato)),
    papel: (nombre: string) =>
      leer('trabajo/_control/avance.json').ejercicios['2026'].papeles.find(
        (papel: { nombre: string }) => papel.nombre === nombre,
      ),
    /** Lo que encontró su revisión. */
    calificar: (nombre: string, dicho: object) =>
      correr(
        'avance.py',
        ['calificado', '--rubro', '500', '--nombre', nombre, '--desde', '-'],
        dicho,
      ),
    espejo: (de: string) => leer('trabajo/_control/alta.json').ejercicios['2026'].espejos[de],
    corrida: (id: string) => leer('trabajo/_control/corridas', id, 'estado.json'),
  };
}

/** Espera a que se cumpla, con más paciencia en una compu ocupada. */
export async function hasta<T>(mirar: () => T): Promise<NonNullable<T>> {
  for (const desde = Date.now(); ; await pausa(20)) {
    const visto = mirar();
    if (visto) return visto;
    assert.ok(Date.now() - desde < paciencia(120_000), `No pasó: ${mirar}`);
  }
}
