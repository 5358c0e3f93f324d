// Lo que la prueba de humo le pregunta a esta compu, con lo mismo que usa la aplicación.
import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { Base } from '../app/cimientos/nucleo/principal/base.ts';
import { correrCorto } from '../app/cimientos/programas/principal/corto.ts';
import { faltantes, leerLista } from '../app/compu/faltas/principal/archivos.ts';
import { sondaPython } from '../app/compu/faltas/principal/sondas.ts';
import { ponerAlDia } from '../app/compu/paquetes/principal/al_dia.ts';
import { pythonDeLinux } from '../app/compu/paquetes/principal/crear.ts';
import { faltan, instalados, pedidos } from '../app/compu/paquetes/principal/lista.ts';
import { copiaDe } from '../app/soporte/actualizar/principal/instalador/copia.ts';
import type { Piezas } from './humo.ts';

/** Importa lo que traen esos paquetes: uno que está a medias se ve en la lista, y no sirve. */
const IMPORTAR = `
import importlib, importlib.metadata, sys
piden = {nombre.lower() for nombre in sys.argv[1:]}
for modulo, de in importlib.metadata.packages_distributions().items():
    if piden & {nombre.lower() for nombre in de}:
        importlib.import_module(modulo)
print("ok")
`;

export function deEstaCompu({
  sistema,
  linux,
  interprete,
}: Pick<Base, 'sistema' | 'linux' | 'interprete'>): Required<
  Pick<Piezas, 'completa' | 'archivos' | 'paquetesLinux' | 'python'>
> {
  const { recursos, instalada, plataforma } = sistema;
  const ruta = join(recursos, 'plugin', 'requirements.txt');

  return {
    completa: () => copiaDe(recursos)?.tiene(basename(recursos)) ?? null,

    async archivos() {
      const lista = instalada ? await leerLista(recursos) : null;
      const raices = { windows: join(recursos, 'windows'), plugin: join(recursos, 'plugin') };
      const suyos = await faltantes(raices, lista, plataforma);
      return { en_lista: lista?.length ?? null, faltan: suyos.slice(0, 20) };
    },

    async paquetesLinux() {
      const requisitos = await readFile(ruta, 'utf8');
      const correr = pythonDeLinux({ linux, sistema });
      const fin = await ponerAlDia({ requisitos, ruta, correr });
      if (fin.estado === 'no-se') return null;
      return fin.estado === 'fallo' ? fin.faltan.map(({ nombre }) => nombre) : [];
    },

    async python() {
      const python = await sondaPython(interprete, correrCorto);
      if (!python) return null;
      const pide = pedidos(await readFile(ruta, 'utf8'), 'darwin');
      const hay = 'paquetes' in python ? python.paquetes : null;
      const nombres = pide.map(({ nombre }) => nombre);
      const completo =
        hay && faltan(pide, instalados(hay)).length === 0
          ? await correrCorto(python.ruta, ['-B', '-s', '-c', IMPORTAR, ...nombres])
          : null;
      return { python, paquetes: completo?.codigo === 0 && completo.salida.includes('ok') };
    },
  };
}
