// «Lo que revisa»: el revisor marca cada punto en cuanto está listo, durante la auditoría.
import { ponerFilas } from '../../../../cimientos/piezas/renderer/filas_vivas.ts';
import { con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { verMas } from '../../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { botonDecide, renglonDelSocio } from '../../../piezas/renderer/renglon.ts';
import { loQueEscribio, paraDecidir, sinVerse } from '../../../piezas/renderer/socio.ts';
import { LARGO } from '../../comun/puente.ts';
import type { PuntoDeCalidad as Punto } from '../../comun/revisor.ts';
import {
  cuantosVan,
  enFrase,
  lineasDelPunto,
  lineasDePuntos,
  pastillaDelPunto,
  pastillaDePuntos,
  seRevisa,
  yaSeReviso,
} from '../../comun/tarjetas/puntos.ts';
import { avisoCalidad, cajaCalidad } from '../caja.ts';
import { mandarCalidad } from '../mandar.ts';
import { type Tarjeta, tarjetaCalidad } from '../tarjeta.ts';

/** `deFuera`: quién lo revisó, si lo anota quien firma. */
const marcar = (
  punto: Punto,
  deFuera: string | undefined,
  fila: HTMLElement,
  botones: HTMLElement,
) =>
  cajaCalidad(fila, botones, {
    donde: `punto:${punto.clave}`,
    pregunta: `¿${deFuera ? `${deFuera} revisó` : 'Revisaste'} ${enFrase(punto)}?`,
    texto: `Queda con ${deFuera ? 'su' : 'tu'} nombre y la fecha de hoy. Si después cambia lo de este punto, se verá que cambió.`,
    campo: `Una nota, si quieres: qué ${deFuera ? 'vio o qué te dijo' : 'viste o qué platicaste'}`,
    boton: 'Marcarlo como revisado',
    falta: () => null,
    largo: LARGO.nota,
    escrito: loQueEscribio('calidad_revisar', uno => uno.punto === punto.clave),
    vio: ({ puntos }) => puntos?.find(({ clave }) => clave === punto.clave),
    alMandar: (nota, en) =>
      mandarCalidad('calidad_revisar', { punto: punto.clave, titulo: punto.titulo, nota }, en),
  });

const filaDelPunto = (punto: Punto, seMarca: boolean, deFuera: string | undefined, desde: string) =>
  renglonDelSocio(
    {
      titulo: punto.titulo,
      pastilla: pastillaDelPunto(punto),
      renglon: null,
      lineas: lineasDelPunto(punto),
      aviso: avisoCalidad.en(`punto:${punto.clave}`),
    },
    (botones, fila) => {
      if (!seMarca) return;
      const dice = `Lo ${deFuera ? 'revisó' : 'revisé'}${yaSeReviso(punto) ? ' otra vez' : ''}`;
      const boton = botonDecide('boton-vidrio', dice, () => marcar(punto, deFuera, fila, botones));
      const es = (suyo: { punto?: string }) => suyo.punto === punto.clave;
      const sinHacer = yaSeReviso(punto) ? undefined : desde;
      botones.append(...paraDecidir([boton], 'calidad_revisar', { es, sinHacer }));
    },
  );

const lista = nodo('div', 'filas');
/** Con su «Ver más», que va junto a la lista. */
const caja = con(nodo('div', 'textos'), lista);

export const tarjetaPuntos: Tarjeta = {
  clave: 'puntos',
  hay: ({ decision, puntos }) => Boolean(decision?.lleva && puntos?.length),
  renglones(calidad, { revisor, deFuera }, de) {
    // Ya mandó que terminó: lo que marcara después no se aplicaría.
    const seMarca =
      Boolean(revisor || deFuera) && seRevisa(calidad) && !sinVerse('calidad_terminar');
    ponerFilas(lista, calidad.puntos ?? [], {
      clave: ({ clave }) => clave,
      fila: uno => filaDelPunto(uno, seMarca, deFuera, calidad.decision?.fecha ?? ''),
      con: [de, seMarca, deFuera],
    });
    verMas(lista, 'calidad-puntos');
  },
  fila(calidad, { revisor }) {
    const puntos = calidad.puntos ?? [];
    const partes = {
      titulo: 'Lo que revisa',
      pastilla: pastillaDePuntos(puntos),
      lineas: lineasDePuntos(calidad, revisor),
      sobre: 'Lo que revisa el revisor',
      contexto: `${cuantosVan(puntos)} puntos revisados`,
    };
    return tarjetaCalidad(partes, (_, fila) => fila.append(caja));
  },
};
