// Las copias con una aplicación de mentiras alrededor, para sus pruebas.
import { mkdtempSync } from 'node:fs';
import { join } from 'node:path';
import { Falta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { anoEnVista } from '../../../cimientos/nucleo/comun/altas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type {
  OpcionesPrograma,
  ProgramResult,
} from '../../../cimientos/programas/principal/tipos.ts';
import { RUTINA } from '../comun/solas.ts';
import { crearCopias } from './crear.ts';

const casa = carpetaPasajera();
export const LISTA = { codigo: 0, salida: '{"archivos": 9}' };

export type Programa = (
  args: readonly string[],
  opciones: OpcionesPrograma,
) => Promise<ProgramResult>;

/** La aplicación con esas auditorías y un programa que contesta lo que diga cada prueba. */
export function aplicacion(
  programa: Programa,
  {
    datos = mkdtempSync(join(casa, 'datos-')),
    mac = false,
    espera = 5,
    paciencia = 60_000,
    ahora = Date.now,
    rutina = RUTINA,
  } = {},
) {
  const avisos: { canal: string; dato: Record<string, unknown> }[] = [];
  const notas: string[] = [];
  const altas: Record<string, Alta | undefined> = {};
  const estado = {
    carpeta: null as string | null,
    ejercicio: null as string | null,
    saliendo: false,
    trabaja: false,
    /** Cuántas veces se le pidió otra vuelta al panel. */
    vueltas: 0,
    ventana: {
      decir: (canal: string, dato: Record<string, unknown>) => avisos.push({ canal, dato }),
      evaluar: async () => true,
    },
  };
  let escogida: string | null = null;
  const exigirAlta = async (trabajo: string) => {
    const alta = altas[trabajo];
    if (!alta) throw new Falta();
    return alta;
  };
  const copias = crearCopias({
    datos,
    mac,
    estado,
    foto: false,
    espera,
    paciencia,
    ahora,
    sistema: { entorno: {}, recursos: casa },
    abierta: () => estado.carpeta,
    anotar: () => {},
    notificar: async ({ titulo }: { titulo: string }) => void notas.push(titulo),
    vive: () => false,
    escritorio: { elegirCarpeta: async () => escogida },
    linux: { activo: () => false },
    programa: (_: string, args: readonly string[], opciones: OpcionesPrograma) =>
      programa(args, opciones),
    registro: {
      exigirAlta,
      leerAlta: (trabajo: string) => exigirAlta(trabajo).catch(() => null),
      leerRegistro: () => ({ actual: null, recientes: Object.keys(altas) }),
      ejercicioEnVista: async (trabajo: string) => anoEnVista(altas[trabajo] ?? null),
      carpetaAlcanzable: (ruta: string) => ruta,
      auditoriasDeLaCompu: async () =>
        Object.entries(altas).map(([trabajo, alta]) => ({ trabajo, alta })),
    },
    trabaja: () => estado.trabaja,
    ponerAlDia: async () => {},
    otraVuelta: () => void estado.vueltas++,
    hayNube: async () => true,
    rutina: async () => rutina,
    abrirAuditoria: (trabajo: string, ejercicio: string | null) => {
      Object.assign(estado, { carpeta: trabajo, ejercicio });
    },
  } as unknown as Parameters<typeof crearCopias>[0]);
  /** La carpeta que la persona va a escoger. */
  const escoge = (ruta: string | null) => {
    escogida = ruta;
  };
  return { ...copias, altas, avisos, datos, escoge, estado, notas };
}

export async function hasta(pasa: () => unknown): Promise<void> {
  while (!(await pasa())) await new Promise(listo => setTimeout(listo, 2));
}
