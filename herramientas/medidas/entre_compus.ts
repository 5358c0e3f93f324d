// La vuelta entre las compus de un equipo cuando no hay nada nuevo, con 20 auditorías.
import { once } from 'node:events';
import { mkdirSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { performance } from 'node:perf_hooks';
import { crearLinux } from '../../app/cimientos/linux/principal/crear.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { leerSistema } from '../../app/cimientos/nucleo/principal/sistema.ts';
import { crearProgramas } from '../../app/cimientos/programas/principal/crear.ts';
import { elegirInterprete } from '../../app/cimientos/programas/principal/interprete.ts';
import { lanzar } from '../../app/cimientos/programas/principal/lanzar.ts';
import { crearVuelta } from '../../app/equipo/entre_compus/principal/vuelta.ts';
import type { Medida } from '../medida.ts';

const AUDITORIAS = 20;
const PAPELES = 60;
/** Cuenta la mejor: lo que tarda de más una vez es de la compu. */
const VECES = 25;

const papeles = Array.from({ length: PAPELES }, (_, n) => ({
  rubro: `${n % 12}`,
  nombre: `Papel ${n}`,
  estado: n % 3 ? 'listo' : 'pendiente',
  corrida: `c${n}`,
  desde: '2026-10-09T18:00:00.000Z',
  nota: 'Lo que dijo su revisión.',
}));
const rubros = Array.from({ length: 12 }, (_, n) => ({ clave: `${n}`, nombre: `Rubro ${n}` }));
const pendientes = Array.from({ length: 30 }, (_, n) => ({
  id: `P${n + 1}`,
  ejercicio: '2026',
  estado: 'abierta',
  titulo: `Pendiente ${n}`,
  pregunta: '¿Se reclasifica?',
  recomendacion: 'Reclasificarlo.',
  rubro: '1',
}));

/** Una compu del despacho, con su parte de cada auditoría y la carpeta del equipo de todas. */
function compu(casa: string, cual: string) {
  const suya = join(casa, cual);
  const guardar = (ruta: string, dato: object) => writeFileSync(ruta, JSON.stringify(dato));
  const trabajos = Array.from({ length: AUDITORIAS }, (_, n) => {
    const trabajo = join(suya, `Empresa ${n}`);
    const equipo = join(casa, 'equipo', `Empresa ${n}`);
    for (const una of [join(trabajo, '_control'), equipo]) mkdirSync(una, { recursive: true });
    const alta = { empresa: `Empresa ${n}`, ejercicios: { 2026: { carpetas: { equipo } } } };
    guardar(join(trabajo, '_control/alta.json'), alta);
    guardar(join(trabajo, '_control/avance.json'), {
      ejercicios: { 2026: { rubros, papeles } },
    });
    guardar(join(trabajo, '_control/pendientes.json'), { materialidades: {}, pendientes });
    return trabajo;
  });
  const nube = join(suya, 'nube.json');
  guardar(nube, {
    url: 'http://127.0.0.1:9',
    licencia: 'varemo_medida.llave',
    compu: cual,
    persona: cual,
  });
  const entorno = { ...process.env, VAREMO_NUBE: nube, VAREMO_FILA: join(suya, 'fila') };
  const sistema = { ...leerSistema(''), recursos: RAIZ, entorno };
  const programas = crearProgramas({
    sistema,
    linux: crearLinux(sistema),
    interprete: elegirInterprete(sistema),
    anotar() {},
  });
  let tardo = 0;
  const porJuntar: string[] = [];
  const { vuelta } = crearVuelta({
    abierta: () => null,
    anotar() {},
    anotarDelEquipo() {},
    intentoGuardar() {},
    datos: join(suya, 'datos'),
    notificar: async () => {},
    trabajos: async () => trabajos,
    hayNube: async () => true,
    prendido: () => true,
    persona: async () => '',
    auxiliarEn: async () => false,
    firmaEn: async () => false,
    decirlo: async () => {},
    alCambiar() {},
    decirNoSeAplico: async () => {},
    alAcabar() {},
    alSaber() {},
    juntar: trabajo => void porJuntar.push(trabajo),
    async programaConCarpetas(...pedido) {
      const inicio = performance.now();
      const resultado = await programas.programa(...pedido);
      tardo = performance.now() - inicio;
      if (resultado.codigo !== 0) throw new Error(`La vuelta falló: ${resultado.salida}`);
      return resultado;
    },
  });
  async function dar(): Promise<void> {
    await vuelta({ forzar: true });
    // De uno en uno, como la aplicación.
    for (const cwd of porJuntar.splice(0))
      await programas.programa('en_equipo.py', ['traer', '--json'], { cwd });
  }
  return { dar, tardo: () => tardo };
}

const escritos = (casa: string) =>
  readdirSync(casa, { recursive: true }).map(
    uno => `${uno} ${statSync(join(casa, String(uno))).mtimeMs}`,
  );

export async function medir(): Promise<Medida[]> {
  const casa = carpetaPasajera();
  const [ana, luis] = [compu(casa, 'ana'), compu(casa, 'luis')];
  for (const una of [luis, ana, ana, ana]) await una.dar();
  const antes = new Set(escritos(casa));
  const programa: number[] = [];
  const ciclo: number[] = [];
  const vacio: number[] = [];
  // De procesador: con la compu ocupada, lo que se espera por él no es de la vuelta.
  const detiene = async (hacer: () => Promise<unknown>) => {
    const inicio = process.cpuUsage();
    await hacer();
    const { user, system } = process.cpuUsage(inicio);
    return (user + system) / 1000;
  };
  // Por turnos, para que lo que pase en la compu les toque a los dos.
  for (let vez = 0; vez < VECES; vez++) {
    ciclo.push(await detiene(ana.dar));
    programa.push(ana.tardo());
    vacio.push(await detiene(() => once(lanzar('/bin/sh', ['-c', ':']), 'close')));
  }
  const abrir = Math.min(...vacio);
  const en = `con ${AUDITORIAS} auditorías y nada nuevo`;
  return [
    {
      nombre: `Una vuelta entre las compus ${en}`,
      valor: Math.min(...programa),
      limite: 300,
      unidad: 'ms',
    },
    {
      nombre: `Lo que detiene a la aplicación, además de abrir un programa (${abrir.toFixed(1)} ms)`,
      valor: Math.max(0, Math.min(...ciclo) - abrir),
      limite: 5,
      unidad: 'ms',
    },
    {
      nombre: 'Archivos que escribe',
      valor: escritos(casa).filter(uno => !antes.has(uno)).length,
      limite: 0,
      unidad: 'archivos',
    },
  ];
}
