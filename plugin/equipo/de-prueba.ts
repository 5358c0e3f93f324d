// Las compus de un mismo despacho, para las pruebas de lo que se pasan por la carpeta del equipo.
import assert from 'node:assert/strict';
import { cpSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { ultimoJson } from '../../app/cimientos/programas/principal/respuesta.ts';
import { abrirNube, type NubeAbierta } from '../../suplentes/nube/servidor.ts';
import { programaAparte, python, pythonAparte } from '../de-prueba.ts';

// biome-ignore lint/suspicious/noExplicitAny: lo que contesta cada programa
export type Dicho = any;
const CORRIDA = '20261009-170000';

/** Un papel por revisar y otro por hacer. `hacer` lo escribe en `papel`. */
const entregar = (hacer: string) => `
import sys
from pathlib import Path
from expediente import avance
from papeles.hechura import corridas, entregas
trabajo = Path(sys.argv[1])
mesa = entregas.mesa(trabajo, "${CORRIDA}")
mesa.mkdir(parents=True)
papel = mesa / "Bancos (AGENTE).xlsx"
${hacer}
corridas.anotar(trabajo, "${CORRIDA}", ejercicio="2026", rubro="500", papel="Bancos", entrega=["entregas/Bancos (AGENTE).xlsx"])
entregas.entregar(trabajo, "${CORRIDA}", ["Bancos (AGENTE).xlsx"], "entregas")
with avance.cambiar(trabajo, "2026") as del_ano:
    avance.agregar_rubro(del_ano, "500", "Bancos")
    avance.agregar_papel(del_ano, "500", "Bancos", estado="listo", corrida="${CORRIDA}")
    avance.agregar_papel(del_ano, "500", "Corte de cheques")
`;

export const ENTREGAR = entregar(`
from openpyxl import Workbook
libro = Workbook()
libro.active.append(["Saldo", 4250000])
libro.save(papel)`);

/** El mismo, con su cifra de un documento que está en la carpeta del cliente. `escribirla` lo hace en `documento`. */
const conFuente = (nombre: string, escribirla: string) =>
  entregar(`
from cimientos.formato.libro import Encabezado, escribir
from expediente.alta import ALTA
copias = trabajo / "espejo" / "archivos"
copias.mkdir(parents=True)
documento = copias / "${nombre}"
${escribirla}
with ALTA.cambiar(trabajo) as alta:
    alta["ejercicios"]["2026"]["espejos"] = {"cliente": str(copias.parent)}
renglon = {"celdas": ["BBVA", 100], "fuente": {"documento": documento.name, "lugar": "saldo"}}
hojas = [{"nombre": "Bancos", "columnas": ["Cuenta", "Saldo"], "renglones": [renglon]}]
pedido = {"objetivo": "O", "procedimiento": ["P"], "conclusion": "C", "hojas": hojas}
escribir(papel, Encabezado("E", "Bancos", "500", "2026", "A", "01/01/2026"), pedido)`);
export const ENTREGAR_CON_FUENTE = conFuente(
  'Estado de cuenta.txt',
  'documento.write_text("Saldo 100")',
);
export const ENTREGAR_CON_LIBRO = conFuente(
  'Estado de cuenta.xlsx',
  `
from openpyxl import Workbook
libro = Workbook()
libro.active.append(["BBVA", 100])
libro.save(documento)`,
);

/** Corre un programa con el reloj de la compu adelantado o atrasado `VAREMO_RELOJ` segundos. */
export const CON_OTRO_RELOJ = `
import os, runpy, sys, time
de_verdad, de_mas = time.time, float(os.environ["VAREMO_RELOJ"])
time.time = lambda: de_verdad() + de_mas
sys.argv = sys.argv[1:]
sys.path[0] = os.path.dirname(sys.argv[0])
runpy.run_path(sys.argv[0], run_name="__main__")
`;

/** Como `programaAparte`, en una compu con ese reloj. `lugar` es donde quedó `CON_OTRO_RELOJ`. */
export const conReloj =
  (
    lugar: string,
    segundos: number,
    { opciones }: { opciones: Parameters<typeof pythonAparte>[1] },
  ) =>
  async (nombre: string, args: readonly string[], mas: object = {}) => {
    const suyas = { ...opciones, ...mas };
    const entorno = { ...suyas.entorno, VAREMO_RELOJ: String(segundos) };
    const guion = [lugar, join(RAIZ, 'plugin/programas', nombre), ...args];
    const { codigo, salida } = await pythonAparte(guion, { ...suyas, entorno });
    const falla = codigo === 0 ? null : (salida.trim().split('\n').at(-1) ?? '');
    return { falla, dicho: codigo === 0 ? (ultimoJson(salida) as Dicho) : null };
  };

const SIN_BAJAR = `
import errno, os, runpy, sys
from pathlib import Path
leer, (_, equipo, *suyo) = Path.read_bytes, sys.argv
def sin_bajar(ruta):
    if ruta.is_relative_to(equipo):
        raise OSError(errno.EINVAL, "la nube no lo bajó")
    return leer(ruta)
Path.read_bytes, sys.argv = sin_bajar, suyo
sys.path[0] = os.path.dirname(sys.argv[0])
runpy.run_path(sys.argv[0], run_name="__main__")
`;

/** Corre un programa en una compu que ve los archivos del equipo, y OneDrive no se los baja. */
export async function sinBajar(
  una: { equipo: string; opciones: Parameters<typeof pythonAparte>[1] },
  nombre: string,
  args: readonly string[],
): Promise<void> {
  const guion = ['-c', SIN_BAJAR, una.equipo, join(RAIZ, 'plugin/programas', nombre), ...args];
  const { codigo, salida } = await pythonAparte(guion, una.opciones);
  assert.equal(codigo, 0, salida);
}

const CUENTAS = {
  'nube-encargada.json': { id: 'p2', nombre: 'Ana Solís', rol: 'encargado' },
  'nube-auxiliar.json': { id: 'p3', nombre: 'Luis Mora' },
  'nube-socio.json': { id: 'p1', nombre: 'Julián Ortega', rol: 'socio' },
};

/** La compu de alguien del despacho, con la misma auditoría y su propio OneDrive. */
export const compusDe = (casa: string) => (prueba: string, config: keyof typeof CUENTAS) => {
  const raiz = join(casa, prueba, config);
  const equipo = join(raiz, 'OneDrive - Peña', 'Añil');
  const trabajo = join(raiz, 'Varemo', 'Añil');
  for (const una of [equipo, join(trabajo, '_control'), join(raiz, 'fila')])
    mkdirSync(una, { recursive: true });
  const escribir = (nombre: string, dicho: object) =>
    writeFileSync(join(trabajo, '_control', nombre), JSON.stringify(dicho));
  escribir('alta.json', { empresa: 'Añil, S.A.', ejercicios: { 2026: { carpetas: { equipo } } } });
  const entorno = {
    VAREMO_NUBE: join(casa, 'nube', config),
    VAREMO_FILA: join(raiz, 'fila'),
    VAREMO_VISTAS: join(raiz, 'vistas'),
  };
  const opciones = { cwd: trabajo, entorno, cuenta: CUENTAS[config] };
  const correr = async (
    args: string[],
    entrada?: object,
    programa = 'del_equipo.py',
  ): Promise<Dicho> => {
    const { dicho, falla } = await programaAparte(programa, args, { ...opciones, entrada });
    assert.equal(falla, null);
    return dicho;
  };
  const vuelta = async (): Promise<Dicho> =>
    (await correr(['vuelta', '--json', '--con-espera', '--trabajo', trabajo])).auditorias[0];
  const responder = (dicha: object) => correr(['responder', '--desde', '-', '--json'], dicha);
  const leer = (nombre: string): Dicho =>
    JSON.parse(readFileSync(join(trabajo, '_control', nombre), 'utf8'));
  return { equipo, trabajo, entorno, opciones, escribir, vuelta, responder, correr, leer };
};
export type Compu = ReturnType<ReturnType<typeof compusDe>>;

/** La carpeta donde una compu, o la primera, deja lo de su auditoría. */
export function loQueDeja({ equipo }: Pick<Compu, 'equipo'>, compu?: string): string {
  const ano = join(equipo, 'Varemo (para el equipo)/2026');
  const suya = join(ano, compu ?? readdirSync(ano)[0]!);
  return join(suya, readdirSync(suya)[0]!);
}

export const visto = ({ id, clase, huella, corrida }: Dicho) => ({
  id,
  clase,
  vio: { huella, corrida },
});

/** Lo que OneDrive lleva de una a otra. */
export const llevar = (de: Compu, a: Compu): void =>
  cpSync(de.equipo, a.equipo, { recursive: true });

/** Como la aplicación con una que no está abierta: sólo si la vuelta dice que algo cambió. */
export async function traer(una: Compu): Promise<Dicho> {
  if (!(await una.vuelta()).por_juntar) return null;
  const dicho = await una.correr(['traer', '--json'], undefined, 'en_equipo.py');
  assert.equal((await una.vuelta()).por_juntar, false);
  return dicho;
}

export async function juntar(de: Compu, a: Compu): Promise<Dicho> {
  await traer(de);
  llevar(de, a);
  return traer(a);
}

export const RECOMIENDA = 'Pedir la póliza de agosto.';

/** Un despacho con su nube, abierta mientras corren las pruebas de ese archivo. */
export function unDespacho() {
  const casa = carpetaPasajera();
  let nube: NubeAbierta;
  before(async () => {
    nube = await abrirNube(join(casa, 'nube'));
  });
  after(() => nube.cerrar());
  const compu = compusDe(casa);

  /** Ana lleva un papel por revisar, un pendiente y una pregunta. */
  async function conLoDeAna(prueba: string) {
    const [ana, julian] = [compu(prueba, 'nube-encargada.json'), compu(prueba, 'nube-socio.json')];
    assert.equal(python(['-c', ENTREGAR, ana.trabajo]).salida, '');
    const suyo = {
      ejercicio: '2026',
      estado: 'abierta',
      titulo: 'Póliza',
      pregunta: '¿La pedimos?',
    };
    ana.escribir('pendientes.json', {
      version: 1,
      materialidades: {},
      pendientes: [{ id: 'P3', ...suyo, recomendacion: RECOMIENDA, rubro: '500', papel: 'Bancos' }],
    });
    ana.escribir('preguntas.json', {
      preguntas: [
        { id: 'Q4', tipo: 'si_no', estado: 'abierta', titulo: 'Caja', pregunta: '¿Hubo?' },
      ],
    });
    await ana.correr(['preparacion', '--estado', 'en_curso'], undefined, 'avance.py');
    await ana.vuelta();
    llevar(ana, julian);
    const [suya] = (await julian.vuelta()).espera.compus;
    return { ana, julian, suya };
  }
  return { casa, compu, conLoDeAna, nube: () => nube };
}
