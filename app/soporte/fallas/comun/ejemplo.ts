// Una falla inventada de cada tipo, para las fotos y las pruebas.
import { deAsistente, deCierre, dePapel, deParte } from './hallar.ts';
import type { AppFailure, TipoDeFalla, UpdateFailure } from './registros.ts';

const CUANDO = Date.UTC(2026, 9, 14, 16, 9, 58);
const MINUTO = 60_000;
const hace = (minutos: number) => new Date(CUANDO - minutos * MINUTO).toISOString();

const version = (mas: Pick<UpdateFailure, 'tipo'> & Partial<UpdateFailure>): UpdateFailure => ({
  clave: `${mas.tipo}:0.0.4>0.0.5`,
  cuando: hace(0),
  de: '0.0.4',
  a: '0.0.5',
  por: null,
  paso: 'instalar',
  codigo: null,
  mensaje: null,
  ...mas,
});

const EJEMPLOS: Readonly<Record<TipoDeFalla, () => AppFailure>> = {
  cierre: () => deCierre({ inicio: hace(200), latido: hace(8), version: '0.0.4' }, CUANDO),
  parte: () => deParte({ razon: 'crashed', salida: 11 }, CUANDO)!,
  papel: () =>
    dePapel(
      {
        id: 'ejemplo',
        papel: 'Conciliación bancaria de ejemplo',
        instructivo: 'Conciliacion de ejemplo',
        rubro: '500',
        modelo: 'claude-opus-5-5',
        codigo: 1,
        motivo: 'la sesión terminó con el código 1',
        renglones: [
          'Traceback (most recent call last):',
          '  File «ruta», line 88, in cuadrar',
          "KeyError: 'saldo_final'",
        ],
      },
      CUANDO,
    )!,
  asistente: () =>
    deAsistente({
      id: 'ejemplo',
      fecha: hace(0),
      programa: 'la herramienta foto',
      que: 'La herramienta foto no encuentra el programa que saca las páginas de un PDF.',
      renglones: [
        'Traceback (most recent call last):',
        '  File «ruta», line 31, in paginas',
        "FileNotFoundError: [Errno 2] No such file or directory: 'pdfinfo'",
      ],
    })!,
  no_se_instalo: () => version({ tipo: 'no_se_instalo', por: 'al_salir' }),
  sin_instalar: () => version({ tipo: 'sin_instalar' }),
  error: () => version({ tipo: 'error', paso: 'bajar', codigo: 'ERR_CHECKSUM_MISMATCH' }),
};

export const ejemplo = (tipo: TipoDeFalla = 'cierre'): AppFailure => EJEMPLOS[tipo]();
