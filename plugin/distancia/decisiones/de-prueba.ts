// La compu que lleva una auditoría y las de quienes la miran desde otra ciudad.
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { plano } from '../../../app/cimientos/nube/comun/nombres.ts';
import { partes } from '../../../app/cimientos/nube/principal/config.ts';
import { huellaDe } from '../../../app/cimientos/nube/principal/huellas.ts';
import { programaAparte, python } from '../../de-prueba.ts';
import { type Compu, compusDe, type Dicho, ENTREGAR } from '../../equipo/de-prueba.ts';

export const ACME = 'Añil, S.A.';
export const CORRIDA = '20261009-170000';
export const RECOMIENDA = 'Pedir la póliza de agosto.';

const QUIEN = {
  'nube.json': { id: 'titular', nombre: 'Rosa Peña', rol: 'socio', titular: true },
  'nube-socio.json': { id: 'p1', nombre: 'Julián Ortega', rol: 'socio' },
  'nube-encargada.json': { id: 'p2', nombre: 'Ana Solís', rol: 'encargado' },
  'nube-auxiliar.json': { id: 'p3', nombre: 'Luis Mora' },
};

export const aDistancia = (casa: string) => {
  const compu = compusDe(casa);

  /** Luis la lleva; Julián la firma. */
  async function laQueLlevaLuis(prueba: string) {
    const luis = compu(prueba, 'nube-auxiliar.json');
    const alta = luis.leer('alta.json');
    alta.ejercicios[2026].socio_firma = { persona_id: 'p1', nombre: 'Julián Ortega' };
    // Cada prueba es otra empresa: la nube es la misma.
    alta.empresa = `${ACME} ${prueba}`;
    luis.escribir('alta.json', alta);
    python(['-c', ENTREGAR, luis.trabajo]);
    const correr = async (nombre: string, args: string[], mas: object = {}): Promise<Dicho> => {
      const { dicho, falla } = await programaAparte(nombre, args, { ...luis.opciones, ...mas });
      return falla === null ? dicho : { falla };
    };
    await correr('auditorias.py', ['anunciar', '--trabajo', luis.trabajo, '--json']);
    const aplicar = (mas: object = {}) =>
      correr('distancia.py', ['aplicar', '--json', '--trabajo', luis.trabajo], mas);
    const rastro = (): Dicho[] => {
      const ruta = join(luis.trabajo, '_control/decisiones_remotas.jsonl');
      const renglones = existsSync(ruta) ? readFileSync(ruta, 'utf8').trim().split('\n') : [];
      return renglones.map(uno => JSON.parse(uno));
    };
    const papel = (nombre = 'Bancos'): Dicho =>
      luis.leer('avance.json').ejercicios[2026].papeles.find((p: Dicho) => p.nombre === nombre);
    return { ...luis, aplicar, correr, rastro, papel, empresa: alta.empresa as string };
  }
  type DeLuis = Awaited<ReturnType<typeof laQueLlevaLuis>>;

  /**
   * Quien la mira desde otra compu. Con `vistas`, toma las copias de otra: a un auxiliar no le llega ninguna. Con `compu`, es
   * otra de la misma persona.
   */
  async function quienMira(
    de: Pick<DeLuis, 'correr' | 'empresa' | 'trabajo'>,
    config: keyof typeof QUIEN,
    suyas: { vistas?: string; compu?: string } = {},
  ) {
    const { compu = '' } = suyas;
    const vistas = suyas.vistas ?? join(de.trabajo, '../..', `${config}${compu}`, 'vistas');
    mkdirSync(vistas, { recursive: true });
    const suya = JSON.parse(readFileSync(join(casa, 'nube', config), 'utf8'));
    const archivo = compu ? join(vistas, '..', 'nube.json') : join(casa, 'nube', config);
    if (compu) writeFileSync(archivo, JSON.stringify({ ...suya, compu }));
    const entorno = { VAREMO_NUBE: archivo, VAREMO_VISTAS: vistas };
    const programa = async (nombre: string, args: string[], entrada?: object): Promise<Dicho> => {
      const opciones = { cwd: vistas, entorno, cuenta: QUIEN[config], entrada };
      const { dicho, falla } = await programaAparte(nombre, [...args, '--json'], opciones);
      return falla === null ? dicho : { falla };
    };
    let carpeta = '';
    async function bajar() {
      if (!suyas.vistas) {
        await de.correr('vista.py', ['publicar', '--forzar', '--json', '--trabajo', de.trabajo]);
        await programa('vista.py', ['bajar']);
      }
      const huella = huellaDe(llave, 'empresa', plano(de.empresa));
      carpeta = join(vistas, readdirSync(vistas).find(una => una.startsWith(huella))!);
    }
    const [, llave] = partes(suya.licencia);
    await bajar();
    const correr = (args: string[], entrada?: object) => programa('distancia.py', args, entrada);
    const decidir = (dicha: object) =>
      correr(['decidir', '--desde', '-'], { copia: carpeta, razon: '', nota: '', ...dicha });
    const mias = (): Promise<Dicho> => correr(['mias']);
    const como = async (id: string): Promise<Dicho> =>
      (await mias()).decisiones.find((una: Dicho) => una.id === id);
    const vista = (...args: string[]) => programa('vista.py', args);
    return { bajar, carpeta, como, correr, decidir, entorno, mias, vista, vistas };
  }
  return { laQueLlevaLuis, quienMira };
};

export const BANCOS = { rubro: '500', papel: 'Bancos' };
export const aprobarBancos = {
  tipo: 'aprobar',
  objeto: BANCOS,
  vio: { corrida: CORRIDA, entrega: null },
  segundos: 400,
  rapido: false,
  confirmado: false,
};

const RECOMENDO = '2026-10-01T18:00:00.000Z';

/** Un poco de todo lo que alguien decide desde su copia. */
export function conAsuntos({ leer, escribir }: Pick<Compu, 'leer' | 'escribir'>): void {
  const suyo = { ejercicio: '2026', estado: 'abierta', pregunta: '¿La pedimos?' };
  escribir('pendientes.json', {
    version: 1,
    materialidades: {},
    materialidades_recomendadas: {
      2026: {
        global: 1_200_000,
        ejecucion: 840_000,
        trivial: 60_000,
        base: 'Ventas',
        fecha: RECOMENDO,
      },
    },
    pendientes: ['P1', 'P2'].map(id => ({
      id,
      ...suyo,
      titulo: 'Póliza',
      recomendacion: RECOMIENDA,
    })),
  });
  escribir('preguntas.json', {
    preguntas: [{ id: 'Q4', tipo: 'si_no', estado: 'abierta', titulo: 'Caja', pregunta: '¿Hubo?' }],
  });
  const insistida = {
    ejercicio: '2026',
    estado: 'espera_socio',
    clase: 'choca',
    origen: 'papel',
    aviso: { tipo: 'norma', texto: 'Choca con la norma.' },
    que: 'Quitar la reserva',
    insiste: { quien: 'Luis Mora', razon: 'Lo dijo el cliente.' },
  };
  escribir('correcciones.json', {
    version: 1,
    correcciones: ['C1', 'C2', 'C3'].map(id => ({ id, ...insistida })),
  });
  const avance = leer('avance.json');
  const final = { desde: '2026-01', hasta: '2026-12', cierre: '2026-12-31' };
  avance.ejercicios[2026].visitas = { recomendada: { final, fecha: RECOMENDO } };
  escribir('avance.json', avance);
}
