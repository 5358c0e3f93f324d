// Una compu con Windows o una Mac, en la que los programas que se le preguntan son guiones chicos.
import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { correrCorto } from '../../../cimientos/programas/principal/corto.ts';
import type { Correr } from './sondas.ts';

export function compuDePrueba(plataforma: NodeJS.Platform, mas: Partial<Sistema> = {}) {
  const raiz = carpetaPasajera();
  const programas = join(raiz, 'programas');
  const powershell = join(raiz, 'System32', 'WindowsPowerShell', 'v1.0', 'powershell.exe');
  const sistema: Sistema = {
    plataforma,
    entorno: { SystemRoot: raiz, PATH: programas },
    casa: raiz,
    memoria: 16 * 2 ** 30,
    instalada: false,
    recursos: join(raiz, 'recursos'),
    datos: join(raiz, 'datos'),
    ...mas,
  };
  const guion = (ruta: string, texto: string) => {
    mkdirSync(dirname(ruta), { recursive: true });
    writeFileSync(ruta, `#!/bin/sh\n${texto}\n`);
    chmodSync(ruta, 0o755);
  };
  /** Los programas de la Mac se piden por su ruta completa: aquí es el guion del mismo nombre. */
  const correr: Correr = (programa, ...resto) =>
    correrCorto(
      programa.startsWith(raiz) ? programa : join(programas, basename(programa)),
      ...resto,
    );
  return {
    raiz,
    sistema,
    correr,
    programa: (nombre: string, texto: string) => guion(join(programas, nombre), texto),
    /** Lo que contesta Windows a todo lo que se le pregunte. */
    windowsDice: (dicho: unknown) =>
      guion(
        powershell,
        `echo x >> '${raiz}/preguntas'\ncat <<'FIN'\n${JSON.stringify(dicho)}\nFIN`,
      ),
    windowsHace: (texto: string) => guion(powershell, texto),
  };
}
