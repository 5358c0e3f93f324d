// Un escritorio sin pantalla para las pruebas: apunta lo que se le pide y contesta lo que se le diga.
import assert from 'node:assert/strict';
import { statSync } from 'node:fs';
import type {
  Caja,
  Escritorio,
  Lugar,
  OpcionesVentana,
  Ventana,
} from '../../../../escritorio/tipos.ts';

/** Sólo los tiene quien dicen esos permisos; Windows los lleva de otro modo. */
export function conPermisos(ruta: string, permisos: number): void {
  if (process.platform !== 'win32') assert.equal(statSync(ruta).mode & 0o777, permisos);
}

type Suceso = (...datos: never[]) => unknown;

export class EscritorioDePrueba {
  /** Lo que se le pidió, en orden. */
  readonly pedido: string[] = [];
  readonly cajas: Caja[] = [];
  /** El botón que la persona pica y la carpeta que escoge. */
  boton = 0;
  carpeta: string | Error | null = null;
  /** La pantalla y la ventana en ella. */
  area: Lugar | null = null;
  lugar = { x: 0, y: 0, ancho: 1280, alto: 840 };
  minimizada = false;
  private readonly oyentes = new Map<string, Suceso>();

  /** Pasa algo en la ventana o en la compu: contesta lo que la aplicación decida. */
  sucede(que: string): unknown {
    return this.oyentes.get(que)?.();
  }

  private apunta(que: string) {
    return async (...datos: unknown[]) => void this.pedido.push([que, ...datos].join(' '));
  }
  private oye(que: string) {
    return (f: Suceso) => void this.oyentes.set(que, f);
  }

  readonly ventana = {
    destruida: false,
    mostrar: this.apunta('mostrar'),
    ocultar: this.apunta('ocultar'),
    enfocar: this.apunta('enfocar'),
    restaurar: this.apunta('restaurar'),
    decir: this.apunta('decir'),
    lugar: async () => this.lugar,
    minimizada: async () => this.minimizada,
    ponerTamano: async (lugar: Lugar) => void Object.assign(this.lugar, lugar),
    alPrimerCuadro: this.oye('cuadro'),
    alCargar: this.oye('cargar'),
    alQuererCerrar: this.oye('quererCerrar'),
    alCerrarse: this.oye('cerrarse'),
    atajos: () => {},
    cuidarCierre: () => {},
  } as unknown as Ventana;

  readonly escritorio = {
    abrirVentana: async (opciones: OpcionesVentana) => {
      opciones.alNacer?.(this.ventana);
      return this.ventana;
    },
    preguntar: async (caja: Caja) => {
      this.cajas.push(caja);
      return this.boton;
    },
    elegirCarpeta: async () => {
      if (this.carpeta instanceof Error) throw this.carpeta;
      return this.carpeta;
    },
    areaDeTrabajo: async () => this.area,
    al: (suceso: string, f: Suceso) => void this.oyentes.set(suceso, f),
    mantenerDespierta: this.apunta('despierta'),
    reabrirAlAcabar: this.apunta('reabrir'),
    cerrar: this.apunta('cerrar'),
  } as unknown as Escritorio;
}
