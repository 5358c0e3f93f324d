// Lo que conviene saber de una carpeta sin detener nada: de quién es, si el equipo la ve, si la Mac deja
// leerla. Cada tarjeta dice a lo más una cosa.

import type {
  AltaCheck,
  AvisoDeLigas,
  CampoCarpeta,
  Rol,
} from '../../../../cimientos/nucleo/comun/alta.ts';
import { botonCopiar } from '../../../../cimientos/piezas/renderer/botones/copiar.ts';
import {
  botonesJuntos,
  esMac,
  ponerOculto,
} from '../../../../cimientos/piezas/renderer/comunes.ts';
import {
  boton,
  con,
  negritas,
  nodo,
  type Quiza,
  talCual,
} from '../../../../cimientos/piezas/renderer/nodo.ts';
import { conPunto } from '../../../../cimientos/texto/comun/frases.ts';
import type { OtraEmpresa } from '../../comun/dueno.ts';
import { ajenaDelAlta, alta } from './estado.ts';
import { revisarAlta } from './revisar.ts';
import { vecinosDelAlta } from './vecinos.ts';

export type AvisoDeCarpeta =
  | { clase: 'permiso' | 'de_otra' | 'fuera' }
  | { clase: 'ajena'; de: OtraEmpresa }
  | { clase: 'otro_cliente'; frase: string }
  | { clase: 'ligas'; ligas: AvisoDeLigas };

export function avisoDe(
  campo: CampoCarpeta,
  revision: AltaCheck | null,
  ruta: string | null,
): AvisoDeCarpeta | null {
  if (campo === 'trabajo' || !ruta || !revision) return null;
  if (esMac() && revision.sin_permiso.includes(campo)) return { clase: 'permiso' };
  if (revision.errores[campo]) return null;
  const frase = revision.por_confirmar?.[campo];
  if (frase) return { clase: 'otro_cliente', frase };
  const de = campo === 'cliente' && ajenaDelAlta();
  if (de) return { clase: 'ajena', de };
  if (revision.de_otra?.includes(campo)) return { clase: 'de_otra' };
  if (revision.fuera?.includes(campo)) return { clase: 'fuera' };
  if (campo === 'equipo' && revision.ligas) return { clase: 'ligas', ligas: revision.ligas };
  return null;
}

const DE_OTRA: Record<Rol, string> = {
  cliente:
    'Es del OneDrive del cliente: tu equipo la ve sólo si el cliente también se la comparte. Puedes seguir así.',
  equipo:
    'Es del OneDrive de otra empresa: tu equipo la ve sólo si también se la comparten. Puedes seguir así.',
  legajo:
    'Es del OneDrive de otra empresa: tu equipo lo ve sólo si también se lo comparten. Puedes seguir así.',
};

const nota = (texto: string) => nodo('p', 'nota chica', texto);

function ajena(de: OtraEmpresa, elegirOtra: () => unknown): Node[] {
  const confirmar = () => {
    if (alta.parece) alta.parece.confirmada = true;
    revisarAlta();
  };
  return [
    con(
      nodo('p', 'nota'),
      negritas('Parece de otra empresa:'),
      ` de ${de.total} facturas que revisé, ${de.de} son de `,
      talCual(de.nombre),
      de.rfc && ` (RFC ${de.rfc})`,
      ', no de ',
      alta.empresa.trim() ? talCual(conPunto(alta.empresa)) : 'esta auditoría.',
    ),
    nota(
      'Si te equivocaste de carpeta, elige la de esta empresa. Si sí es la suya (por ejemplo, la empresa cambió de nombre), sigue: lo de otra empresa no se usa como evidencia.',
    ),
    botonesJuntos(
      'bloque-botones',
      boton('boton-texto', 'Sí es de esta empresa', confirmar),
      boton('boton-acento', 'Elegir otra carpeta', elegirOtra),
    ),
  ];
}

function deOtroCliente(frase: string, ruta: string, elegirOtra: () => unknown): Node[] {
  const confirmar = () => {
    alta.confirmadas = [...alta.confirmadas, ruta];
    revisarAlta();
  };
  return [
    con(nodo('p', 'nota'), talCual(frase)),
    nota(
      'Si te equivocaste, elige la de esta empresa: así el asistente no lee lo de otro cliente. Si de verdad comparten carpeta, sigue.',
    ),
    botonesJuntos(
      'bloque-botones',
      boton('boton-texto', 'Sí es de esta empresa', confirmar),
      boton('boton-acento', 'Elegir otra carpeta', elegirOtra),
    ),
  ];
}

function deLigas(ligas: AvisoDeLigas, elegirOtra: () => unknown): Quiza<Node>[] {
  const { texto, pasosCopiar, reelegir, conectar } = ligas;
  return [
    nota(texto),
    ligas.nota && nota(ligas.nota),
    ligas.pasos &&
      con(
        nodo('p', 'nota chica'),
        negritas('Avísale a quien lo administra:'),
        ' sólo quien administra el Microsoft 365 de tu despacho la da de alta, una vez para todos. Pásale los pasos.',
      ),
    pasosCopiar && botonCopiar(pasosCopiar, 'Copiar los pasos'),
    conectar && vecinosDelAlta.conectar?.(revisarAlta),
    reelegir && boton('boton-vidrio', reelegir, elegirOtra),
  ];
}

function dentro(
  aviso: AvisoDeCarpeta,
  campo: Rol,
  ruta: string,
  elegirOtra: () => unknown,
): Quiza<Node>[] {
  switch (aviso.clase) {
    case 'permiso':
      return [
        vecinosDelAlta.permiso?.(campo, ruta, elegirOtra) ??
          con(
            nodo('div', 'alta-sin-permiso'),
            nota(
              'La Mac todavía no deja que Varemo lea esta carpeta. Dale permiso en Configuración del Sistema › Privacidad y seguridad › Archivos y carpetas, o elígela otra vez.',
            ),
            boton('boton-vidrio', 'Volver a elegirla', elegirOtra),
          ),
      ];
    case 'ajena':
      return ajena(aviso.de, elegirOtra);
    case 'otro_cliente':
      return deOtroCliente(aviso.frase, ruta, elegirOtra);
    case 'de_otra':
      return [nota(DE_OTRA[campo])];
    case 'fuera': {
      const lo = campo === 'legajo' ? 'lo' : 'la';
      return [
        nota(
          `Tu equipo no ${lo} ve: no está en OneDrive. Pon${lo} en OneDrive y elíge${lo} de ahí, para que ${lo} vea todo tu equipo. Puedes seguir así.`,
        ),
        boton('boton-vidrio', `Volver a elegir${lo}`, elegirOtra),
      ];
    }
    case 'ligas':
      return deLigas(aviso.ligas, elegirOtra);
  }
}

/** Lo último que dijo cada caja: repintar lo mismo no toca lo que la persona está haciendo en ella. */
const firmas = new WeakMap<Element, string>();

export function pintarAvisoCarpeta(
  tarjeta: HTMLElement,
  campo: CampoCarpeta,
  aviso: AvisoDeCarpeta | null,
  ruta: string | null,
  elegirOtra: () => unknown,
): void {
  const caja = tarjeta.querySelector<HTMLElement>('.alta-aviso')!;
  const empresa = aviso?.clase === 'ajena' ? alta.empresa.trim() : '';
  const firma = aviso ? JSON.stringify([aviso, ruta, empresa]) : '';
  if ((firmas.get(caja) ?? '') === firma) return;
  firmas.set(caja, firma);
  caja.dataset.clase = aviso?.clase ?? '';
  caja.replaceChildren();
  if (aviso) con(caja, ...dentro(aviso, campo as Rol, ruta!, elegirOtra));
  ponerOculto(caja, !aviso);
}
