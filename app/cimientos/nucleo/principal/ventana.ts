// La ventana de la aplicación: cómo nace, cuándo se enseña y qué pasa al querer cerrarla.

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Escritorio, Tecla, Ventana } from '../../../../escritorio/tipos.ts';
import type { Linux } from '../../linux/principal/tipos.ts';
import { fondoDelCielo } from '../../marco/comun/cielo.ts';
import { deAtajo, factor, teclasDeLetra } from '../../marco/comun/letra.ts';
import type { Letra } from '../../marco/principal/letra.ts';
import { normales } from '../../texto/comun/comillas.ts';
import type { Abierta } from './abriendo.ts';
import { AVISO_X } from './cierres.ts';
import type { Estado } from './estado.ts';
import type { Interruptores } from './interruptores.ts';
import { ARMADO } from './lugares.ts';
import type { Marca } from './marca.ts';
import { medidas } from './medidas.ts';
import { aLoMas } from './plazo.ts';
import type { Salida } from './salida.ts';

/** Cuánto se espera al primer cuadro: una compu lenta lo pinta después de leer toda la página. */
const CON_ABRIENDO = 45_000;
const SIN_ABRIENDO = 5_000;
/** En una compu tan lenta, lo que contestan los programas se espera más que el cuadro. */
const SIN_PROGRAMAS = 3_000;

/** ⌘Q: para el navegador sería como la X. */
const SALIR: Tecla = { key: 'q', ctrl: false, meta: true, alt: false, shift: false };

export interface PiezasDeVentana {
  escritorio: Pick<Escritorio, 'abrirVentana' | 'areaDeTrabajo' | 'preguntar'>;
  estado: Estado;
  salida: Salida;
  marca: Pick<Marca, 'faltaAvisarLaX' | 'xVista'>;
  letra: Pick<Letra, 'leerLetra' | 'atajo'>;
  mac: boolean;
  linux: Pick<Linux, 'activo'>;
  interruptores: Interruptores;
}

/** Nace detrás de «Abriendo Varemo…» y toma su lugar al pintar. */
export async function crearVentana(
  piezas: PiezasDeVentana,
  encendiendo: Promise<Abierta> | null,
  alNacer: (ventana: Ventana) => void,
): Promise<void> {
  const { escritorio, estado, salida, marca, letra, mac } = piezas;
  const { foto, hora: horaDeFoto } = piezas.interruptores;

  let pinto = () => {};

  function ensenar(ventana: Ventana): void {
    if (estado.ventanaLista || ventana.destruida) return;
    estado.ventanaLista = true;
    ventana.cuidarCierre();
    pinto();
    void ventana.mostrar();
  }

  /** En la Mac, cerrar la ventana la esconde; la primera vez se explica. */
  async function esconder(ventana: Ventana): Promise<void> {
    if (marca.faltaAvisarLaX()) {
      const boton = await escritorio.preguntar({
        tipo: 'informa',
        mensaje: AVISO_X.titulo,
        detalle: AVISO_X.texto,
        botones: AVISO_X.botones,
        porOmision: 0,
        alCerrar: 0,
      });
      marca.xVista();
      if (boton === 1) return salida.salir();
    }
    await ventana.ocultar();
  }

  async function quiereCerrar(ventana: Ventana): Promise<boolean> {
    // Antes de verse por primera vez no hay nada que perder.
    if (estado.saliendo || foto || !estado.ventanaLista) return true;
    // Escondida no tiene X: quien la cierra así pidió salir desde el Dock.
    if (mac && !(await ventana.minimizada())) {
      await esconder(ventana);
      return false;
    }
    if (!(await salida.confirmarSalida())) return false;
    estado.saliendo = true;
    if (!mac) estado.motivoSalida ??= 'ventana';
    return true;
  }

  // Quien fotografía oye lo que cruza: la página hace lo de siempre.
  const guiones = [...(foto ? ['fotos/puente.js'] : []), 'escritorio/puente.js'];
  const leidos = Promise.all(guiones.map(uno => readFile(join(ARMADO, uno), 'utf8')));
  const [guion, abriendo] = await Promise.all([leidos, encendiendo]);
  // La persona cerró «Abriendo Varemo…» antes de tiempo.
  if (estado.saliendo) return;
  estado.pintandose = aLoMas(
    SIN_PROGRAMAS,
    new Promise<void>(listo => {
      pinto = listo;
    }),
  );
  const hora = horaDeFoto ?? new Date().getHours();
  const consulta = new URLSearchParams({
    so: mac ? 'mac' : 'win',
    linux: piezas.linux.activo() ? '1' : '',
    hora: String(horaDeFoto ?? ''),
  });
  await escritorio.abrirVentana({
    ...medidas(null),
    titulo: 'Varemo',
    fondo: fondoDelCielo(hora),
    direccion: `index.html?${consulta}`,
    carpeta: join(ARMADO, 'pagina'),
    guion: guion.join(';'),
    zoom: factor(letra.leerLetra()),
    ...(abriendo && {
      releva: abriendo.ventana,
      minimo: abriendo.area.then(area => medidas(area).minimo),
    }),
    alNacer(ventana) {
      estado.ventana = ventana;
      ventana.alPrimerCuadro(() => ensenar(ventana));
      setTimeout(ensenar, abriendo ? CON_ABRIENDO : SIN_ABRIENDO, ventana).unref();
      ventana.atajos([...teclasDeLetra(mac), ...(mac ? [SALIR] : [])], tecla => {
        const cual = deAtajo(tecla, mac);
        if (cual) letra.atajo(cual);
        else void salida.salir();
      });
      ventana.alQuererCerrar(
        () => quiereCerrar(ventana),
        () => estado.ventanaLista && (mac || salida.sePerderia()),
      );
      ventana.cuidarCierre();
      ventana.alCerrarse(() => void salida.salir());
      alNacer(ventana);
    },
  });
}

/** La persona está mirando la aplicación: lo que un aviso le diría ya lo ve. */
export async function alFrente({ ventana }: Pick<Estado, 'ventana'>): Promise<boolean> {
  if (!ventana || ventana.destruida) return false;
  return ventana.evaluar<boolean>('document.hasFocus()').catch(() => false);
}

/** Sin tocar la compu más de esto, en segundos, ya no está. */
export const SIN_USO = 300;

/** Hay alguien frente a la ventana: se ve, y la compu se usó hace poco. */
export async function estaEnfrente(
  { ventana }: Pick<Estado, 'ventana'>,
  { segundosSinUso }: Pick<Escritorio, 'segundosSinUso'>,
): Promise<boolean> {
  if (!ventana || ventana.destruida || !ventana.visible) return false;
  return !(await ventana.minimizada()) && (await segundosSinUso()) < SIN_USO;
}

/** Un aviso del sistema; picarlo trae la ventana. Si no se pudo, la ventana llama la atención. */
export const crearNotificar =
  (escritorio: Pick<Escritorio, 'notificar'>, estado: Estado) =>
  async (aviso: { titulo: string; texto: string }): Promise<void> => {
    const alPicar = () => void estado.ventana?.mostrar().then(() => estado.ventana?.enfocar());
    const [titulo, texto] = [normales(aviso.titulo), normales(aviso.texto)];
    const seVio = await escritorio.notificar({ titulo, texto, alPicar }).catch(() => false);
    if (!seVio) estado.ventana?.llamar();
  };
