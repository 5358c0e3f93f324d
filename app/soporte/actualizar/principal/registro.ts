// Lo que va diciendo el actualizador, `actualizador.log`: sus últimos renglones van en el diagnóstico de
// una versión que no llegó.
import { appendFileSync, mkdirSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { escribirEnteroYa } from '../../../cimientos/nucleo/principal/archivos.ts';
import { iso } from '../../../cimientos/texto/comun/fecha.ts';
import { codigoDelError } from './errores.ts';

export const TOPE_REGISTRO = 300;
const LARGO = 600;

export type Nivel = 'info' | 'warn' | 'error' | 'debug';

const dos = (n: number) => String(n).padStart(2, '0');
const hora = (fecha: Date) =>
  [fecha.getHours(), fecha.getMinutes(), fecha.getSeconds()].map(dos).join(':');

function enTexto(valor: unknown): string {
  if (typeof valor === 'string') return valor;
  const mensaje = (valor as { message?: unknown } | null | undefined)?.message;
  if (typeof mensaje === 'string') {
    const codigo = codigoDelError(valor);
    return codigo ? `${codigo} ${mensaje}` : mensaje;
  }
  try {
    return JSON.stringify(valor) ?? String(valor);
  } catch {
    return String(valor);
  }
}

export class Registro {
  readonly archivo: string;
  readonly tope: number;
  readonly ahora: () => Date;
  private renglones: string[] | null = null;
  private escritos = 0;

  constructor(archivo: string, { tope = TOPE_REGISTRO, ahora = () => new Date() } = {}) {
    this.archivo = archivo;
    this.tope = tope;
    this.ahora = ahora;
  }

  /** Lee el archivo la primera vez; uno que no se deja leer empieza vacío. */
  cargar(): string[] {
    if (this.renglones) return this.renglones;
    let todos: string[] = [];
    try {
      todos = readFileSync(this.archivo, 'utf8').split('\n').filter(Boolean);
    } catch {}
    this.escritos = todos.length;
    this.renglones = todos.slice(-this.tope);
    return this.renglones;
  }

  anotar(nivel: Nivel, valores: readonly unknown[]): void {
    const renglones = this.cargar();
    const texto = valores.map(enTexto).join(' ').replace(/\s+/g, ' ').trim().slice(0, LARGO);
    if (!texto) return;
    const cuando = this.ahora();
    const renglon = `${iso(cuando)} ${hora(cuando)} ${nivel} ${texto}`;
    renglones.push(renglon);
    if (renglones.length > this.tope) renglones.splice(0, renglones.length - this.tope);
    try {
      this.escribir(renglon, renglones);
    } catch {
      // Sigue en la memoria.
    }
  }

  private escribir(renglon: string, todos: readonly string[]): void {
    if (this.escritos + 1 > this.tope * 2) {
      escribirEnteroYa(this.archivo, `${todos.join('\n')}\n`);
      this.escritos = todos.length;
      return;
    }
    if (this.escritos === 0) mkdirSync(dirname(this.archivo), { recursive: true });
    appendFileSync(this.archivo, `${renglon}\n`);
    this.escritos += 1;
  }

  info = (...valores: unknown[]): void => this.anotar('info', valores);
  warn = (...valores: unknown[]): void => this.anotar('warn', valores);
  error = (...valores: unknown[]): void => this.anotar('error', valores);
  debug = (...valores: unknown[]): void => this.anotar('debug', valores);

  /** Del más viejo al más nuevo. */
  ultimos(n = 120): string[] {
    return n > 0 ? this.cargar().slice(-n) : [];
  }
}

/** Los últimos renglones con algo escrito de un archivo de texto; ninguno si no se deja leer. */
export function ultimosRenglones(ruta: string, n: number): string[] {
  try {
    const todos = readFileSync(ruta, 'utf8').split(/\r?\n/);
    return n > 0 ? todos.filter(renglon => renglon.trim()).slice(-n) : [];
  } catch {
    return [];
  }
}
