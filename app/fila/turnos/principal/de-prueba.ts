// Una compu con su fila de papeles para las pruebas: lo que pasa en ella se cambia, y el programa de la
// fila contesta lo que se le diga.

import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/principal/programa/claude.ts';
import { evaluar, INICIAL } from '../../../cimientos/nube/comun/conexion.ts';
import type { CuentaLeida } from '../../../cimientos/nube/comun/registros.ts';
import type { AuditListEntry } from '../../../cimientos/nucleo/comun/registros.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Asiento } from './ajustes.ts';
import { crearCarpetaFila } from './carpeta.ts';
import type { DeOtrosTemas } from './compu.ts';
import { crearFila } from './crear.ts';

export const cuentaDe = (plan: string, cuenta = 'una'): ClaudeCodeStatus => ({
  instalado: true,
  conectado: true,
  version: '2',
  metodo: 'claude.ai',
  plan,
  cuenta,
});

export const auditoria = (trabajo: string, cambios: Partial<AuditListEntry> = {}) =>
  ({ trabajo, existe: true, prueba: false, ...cambios }) as AuditListEntry;

export const SIN_ENCARGOS = () => ({
  anotar: async () => {},
  asentar: async () => {},
  sePidio: async () => false,
});

/** `deVerdad` toma el lugar de lo que aquí es de mentiras. */
export function compuDePrueba(
  deOtros: DeOtrosTemas = {},
  deVerdad: Partial<Parameters<typeof crearFila>[0]> = {},
) {
  const casa = carpetaPasajera();
  const enFila = (nombre: string) => join(casa, 'fila', nombre);
  const estado = crearEstado();
  const sistema = {
    plataforma: 'linux' as const,
    entorno: { VAREMO_FILA: enFila('') },
    casa,
    memoria: 16 * 2 ** 30,
    instalada: false,
    recursos: casa,
    datos: join(casa, 'datos'),
  };
  const carpeta = crearCarpetaFila({ sistema, casaVaremo: () => casa });
  const aqui = {
    carpeta,
    estado,
    hora: Date.UTC(2026, 9, 4, 18),
    claude: cuentaDe('team') as ClaudeCodeStatus | Error,
    auditorias: [auditoria('/a')],
    /** El año que se ve de la abierta. */
    ejercicio: null as string | null,
    /** Lo que se sabe de la conexión, y lo que hay. */
    red: INICIAL,
    internet: true,
    sinUso: 0,
    /** Lo que se le pidió a los programas, y lo que contestan. */
    pedido: [] as string[],
    contesta: async (_orden: string): Promise<unknown> => ({ esperan: [] }),
    notificado: [] as string[],
    /** Los asientos que la nube tomó; con `nubeCaida`, ninguno. */
    asientos: [] as Asiento[],
    nubeCaida: false,
    sinAcceso: false,
    llegaLaCuenta: (_r: CuentaLeida): unknown => null,
    poner(nombre: string, dato: unknown) {
      mkdirSync(dirname(enFila(nombre)), { recursive: true });
      writeFileSync(enFila(nombre), typeof dato === 'string' ? dato : JSON.stringify(dato));
    },
    leer: (nombre: string) => JSON.parse(readFileSync(enFila(nombre), 'utf8')),
    async compu() {
      await aqui.abierta.escribirCompu();
      return aqui.leer('compu.json');
    },
    abrir: () =>
      crearFila({
        abierta: () => estado.carpeta,
        conocida: (una): una is string => una === estado.carpeta,
        anotar: () => {},
        carpeta,
        datos: sistema.datos,
        escritorio: { segundosSinUso: async () => aqui.sinUso } as never,
        estado,
        foto: false,
        linux: { activo: () => false } as never,
        mac: false,
        notificar: async ({ titulo }) => void aqui.notificado.push(titulo),
        async programa(nombre, args, { cwd } = {}) {
          const orden = [nombre, ...args, ...(cwd ? [`en ${cwd}`] : [])].join(' ');
          aqui.pedido.push(orden);
          const dicho = await aqui.contesta(orden);
          return { codigo: 0, salida: dicho === null ? 'ocupada' : JSON.stringify(dicho) };
        },
        registro: {
          leerRegistro: () => ({
            actual: null,
            recientes: aqui.auditorias.map(({ trabajo }) => trabajo),
          }),
          ejercicioEnVista: async () => aqui.ejercicio,
        } as never,
        sistema,
        vive: pid => pid === process.pid,
        nube: {
          conexion: () => aqui.red,
          async revisarRed() {
            aqui.red = evaluar(aqui.red, { anthropic: aqui.internet, nube: aqui.internet });
            return null;
          },
          alCambiarLaRed: () => {},
          alVolverLaConexion: () => {},
          alLeerCuenta(f) {
            const antes = aqui.llegaLaCuenta;
            aqui.llegaLaCuenta = async leida => {
              await antes(leida);
              return f(leida);
            };
          },
          olvidarYo: () => {},
          ultimaCuenta: () => (aqui.sinAcceso ? { sinAcceso: true } : null),
        },
        auditorias: async () => ({ actual: null, auditorias: aqui.auditorias }),
        limites: () => null,
        async preguntarCuenta() {
          if (aqui.claude instanceof Error) throw aqui.claude;
          return aqui.claude;
        },
        async mandarAsiento(asiento) {
          if (!aqui.nubeCaida) aqui.asientos.push(asiento);
          return !aqui.nubeCaida;
        },
        leerLimites: null,
        prepDe: null,
        asistentes: {
          decirle: async () => false,
          trabaja: () => false,
          encargos: SIN_ENCARGOS,
        },
        copiaInicialDe: null,
        deOtros,
        pasos: () => [],
        ahora: () => aqui.hora,
        ...deVerdad,
      }),
    abierta: null as unknown as ReturnType<typeof crearFila>,
  };
  aqui.abierta = aqui.abrir();
  return aqui;
}
