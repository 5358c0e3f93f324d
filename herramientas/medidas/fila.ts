// La vuelta de la fila de papeles, cada minuto: cuánto detiene al proceso principal, que mientras tanto
// debe contestarle a la ventana. Con 60 auditorías y 500 papeles en la fila.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { performance } from 'node:perf_hooks';
import { crearLista } from '../../app/auditorias/lista/principal/lista.ts';
import { crearLinux } from '../../app/cimientos/linux/principal/crear.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { crearRegistro } from '../../app/cimientos/nucleo/principal/registro.ts';
import { leerSistema } from '../../app/cimientos/nucleo/principal/sistema.ts';
import { correrCorto } from '../../app/cimientos/programas/principal/corto.ts';
import { crearLegajos } from '../../app/cimientos/sellos/principal/cerrados.ts';
import { compuDePrueba } from '../../app/fila/turnos/principal/de-prueba.ts';
import type { Medida } from '../medida.ts';

/** Cuenta la mejor: lo que tarda de más una vuelta es de la compu. */
const VUELTAS = 15;

export async function medir(): Promise<Medida[]> {
  const casa = carpetaPasajera();
  const trabajos = Array.from({ length: 60 }, (_, n) => {
    const trabajo = join(casa, `Empresa ${n}`);
    mkdirSync(join(trabajo, '_control'), { recursive: true });
    const alta = { empresa: `Empresa ${n}`, ejercicios: { 2026: {} } };
    writeFileSync(join(trabajo, '_control', 'alta.json'), JSON.stringify(alta));
    return trabajo;
  });
  const sistema = leerSistema(join(casa, 'datos'));
  const linux = crearLinux(sistema);
  const { exigirAlta } = crearRegistro({ datos: sistema.datos, linux });
  const lista = crearLista(
    exigirAlta,
    crearLegajos(async () => []),
  );
  const compu = compuDePrueba(
    {},
    {
      auditorias: async () => ({ actual: null, auditorias: await lista(trabajos, () => false) }),
    },
  );
  // Ninguno puede arrancar: se mide lo que cuesta preguntarlo.
  for (let n = 0; n < 500; n++) compu.poner(`p${n}.json`, { id: `p${n}`, estado: 'espera' });

  const ocupa = async (paso: () => unknown): Promise<number> => {
    const veces: number[] = [];
    while (veces.length < VUELTAS) {
      const antes = performance.eventLoopUtilization();
      await paso();
      veces.push(performance.eventLoopUtilization(antes).active);
    }
    return Math.min(...veces);
  };
  await compu.abierta.vueltaFila();
  // Abrir el programa de la fila detiene a quien lo abre lo que esta compu tarde en abrir cualquiera.
  const abrirUno = await ocupa(() => correrCorto(process.execPath, ['--version']));
  return [
    {
      nombre: `Una vuelta de la fila, lo que ocupa al proceso principal (y abrir su programa: ${abrirUno.toFixed(1)} ms)`,
      valor: await ocupa(compu.abierta.vueltaFila),
      limite: 5,
      unidad: 'ms',
    },
  ];
}
