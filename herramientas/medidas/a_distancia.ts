// Lo que tarda una auditoría de 400 papeles en verse desde otra ciudad, y en aplicarse lo que ahí se decide.

import { join } from 'node:path';
import { performance } from 'node:perf_hooks';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import type { CopyEntry } from '../../app/distancia/copias/comun/registros.ts';
import { paraElVisor } from '../../app/distancia/mirar/principal/panel.ts';
import { programa } from '../../plugin/de-prueba.ts';
import { aDistancia, aprobarBancos } from '../../plugin/distancia/decisiones/de-prueba.ts';
import { abrirNube } from '../../suplentes/nube/servidor.ts';
import { enMedio, type Medida } from '../medida.ts';

const PAPELES = 400;
const VECES = 5;

async function tarda(hacer: () => Promise<unknown>): Promise<number> {
  const inicio = performance.now();
  await hacer();
  return performance.now() - inicio;
}

export async function medir(): Promise<Medida[]> {
  const casa = carpetaPasajera();
  const nube = await abrirNube(join(casa, 'nube'));
  nube.datos.despacho.copia = true;
  const { laQueLlevaLuis, quienMira } = aDistancia(casa);
  const luis = await laQueLlevaLuis('medida');
  const papel = (n: number, nota: string) => ({
    rubro: `${n % 12}`,
    nombre: `Papel ${n}`,
    estado: 'espera',
    nota,
    desde: '2026-10-09T18:00:00.000Z',
  });
  const avance = luis.leer('avance.json');
  const suyos = avance.ejercicios[2026].papeles;
  const poner = (nota: string) => {
    const demas = Array.from({ length: PAPELES - suyos.length }, (_, n) =>
      papel(n, n === 7 ? nota : 'Lo que dijo su revisión.'),
    );
    avance.ejercicios[2026].papeles = [...suyos, ...demas];
    luis.escribir('avance.json', avance);
  };
  poner('');
  const julian = await quienMira(luis, 'nube-socio.json');

  const publicar: number[] = [];
  const abrir: number[] = [];
  const { vistas } = await julian.vista('bajar');
  const [fila] = vistas as CopyEntry[];
  for (let vez = 0; vez < VECES; vez++) {
    poner(`Cambió ${vez} veces.`);
    const args = ['publicar', '--json', '--trabajo', luis.trabajo];
    publicar.push(await tarda(() => luis.correr('vista.py', args)));
    abrir.push(await tarda(() => paraElVisor(julian.carpeta, fila!, { ahora: Date.now() })));
  }
  await julian.decidir(aprobarBancos);
  const aplicar = await tarda(() => luis.aplicar());
  const firmar = Array.from({ length: VECES }, () => {
    const inicio = performance.now();
    programa('calendario.py', ['visor'], { cwd: luis.trabajo });
    return performance.now() - inicio;
  });
  await nube.cerrar();

  const de = `de una auditoría de ${PAPELES} papeles`;
  return [
    {
      nombre: `Publicar la copia ${de}, si cambió uno`,
      valor: enMedio(publicar),
      limite: 1000,
      unidad: 'ms',
    },
    {
      nombre: `Armar el panel de la copia ${de}`,
      valor: enMedio(abrir),
      limite: 300,
      unidad: 'ms',
    },
    { nombre: 'Aplicar lo que se decidió a distancia', valor: aplicar, limite: 5000, unidad: 'ms' },
    {
      nombre: `Lo que falta para firmar, ${de}`,
      valor: enMedio(firmar),
      limite: 200,
      unidad: 'ms',
    },
  ];
}
