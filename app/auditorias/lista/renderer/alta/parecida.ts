// Si la auditoría que se escribe ya existe con otro nombre parecido: se pregunta antes de hacer otra.

import type { AltaCheck, Parecida } from '../../../../cimientos/nucleo/comun/alta.ts';
import { dejarAviso } from '../../../../cimientos/piezas/renderer/botones/globo.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
} from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo, talCual } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { citado } from '../../../../cimientos/texto/comun/comillas.ts';
import { enumerar } from '../../../../cimientos/texto/comun/enumerar.ts';
import { comoVuelve, quienLaTenia, seLePuedeUnir } from '../../comun/sin_compu.ts';
import { alta, contestada, descartada, descartar, mudando, susCarpetas } from './estado.ts';
import { abrirDeLaLista, seguirCon } from './otras.ts';
import { revisarAlta } from './revisar.ts';
import { vecinosDelAlta } from './vecinos.ts';

const SOLO_CAMBIA = ' Sólo cambia un acento, un punto, una coma o el tipo de sociedad.';

/** Por qué se reconoció, si el nombre que se ve no lo dice. */
function porQue({ alDeAntes, como, identidad }: Parecida): (string | Node)[] {
  if (alDeAntes) return [' Antes se llamaba ', talCual(citado(identidad)), '.'];
  return como === 'casi' ? [SOLO_CAMBIA] : [];
}

/** «Comercial Muestra» 2025, con el nombre como está. */
const laAuditoria = ({ nombre, ejercicio }: Parecida) => [talCual(citado(nombre)), ` ${ejercicio}`];

function quienes(una: Parecida): string {
  if (una.sinCompu) return ` (${quienLaTenia(una)}, y ya no está en ninguna compu)`;
  const { personas } = una;
  if (personas.length === 0) return '';
  return ` (${personas.length > 1 ? 'la llevan' : 'la lleva'} ${enumerar(personas)})`;
}

interface Tarjeta {
  titulo: string;
  texto: (string | Node)[];
  accion?: { rotulo: string; hacer(): unknown } | undefined;
}

function armar(una: Parecida): Tarjeta {
  const casi = una.como === 'casi';
  const sola = porQue(una);
  const cual = laAuditoria(una);
  const { unirme } = vecinosDelAlta;
  const seguir = {
    rotulo: `Seguir con ${alta.ejercicio}`,
    hacer: () => seguirCon(una, alta.ejercicio, { conSusCarpetas: true }),
  };
  if (una.ejercicio !== alta.ejercicio)
    return {
      titulo: '¿Es la misma empresa?',
      texto: [
        'Se parece a ',
        ...cual,
        una.mia ? ', que ya está en esta compu.' : `, que llevó tu despacho${quienes(una)}.`,
        ...sola,
        ' Si es la misma, sigue con su nombre exacto: así sus años quedan juntos.',
      ],
      accion: seguir,
    };
  if (una.mia)
    return {
      titulo: casi ? '¿Es la misma que ya tienes?' : 'Ya tienes esta auditoría',
      texto: [
        ...(casi
          ? ['Se parece a ', ...cual, ', que ya está en esta compu.']
          : [...cual, ' ya está en esta compu.']),
        ...sola,
        ' Si es la misma, ábrela: así no quedan dos carpetas de la misma empresa.',
        una.misma ? ' Si es otra que se llama igual, elige otro lugar para su carpeta.' : '',
      ],
      accion: { rotulo: 'Abrirla', hacer: () => abrirDeLaLista(una) },
    };
  if (una.sinCompu && !seLePuedeUnir(una))
    return {
      titulo: casi
        ? '¿Es la misma que llevaba tu despacho?'
        : 'Tu despacho ya llevaba esta auditoría',
      texto: [
        ...(casi ? ['Se parece a ', ...cual, ': '] : [...cual, ': ']),
        `${quienLaTenia(una)}, y ya no está en ninguna compu.`,
        ...sola,
        ` ${comoVuelve(una)} Si la vas a empezar de nuevo, sigue con su nombre exacto.`,
      ],
      accion: seguir,
    };
  return {
    titulo: casi ? '¿Es la misma que lleva tu despacho?' : 'Tu despacho ya lleva esta auditoría',
    texto: [
      ...(casi
        ? ['Se parece a ', ...cual, `, que ya lleva tu despacho${quienes(una)}.`]
        : [...cual, ` ya la lleva tu despacho${quienes(una)}.`]),
      ...sola,
      ' Si es la misma, únete: así va con su nombre exacto y nadie repite un papel.',
    ],
    ...(unirme && {
      accion: {
        rotulo: 'Unirme',
        hacer() {
          descartar(una);
          return unirme(una, susCarpetas());
        },
      },
    }),
  };
}

function botonDe({ rotulo, hacer }: NonNullable<Tarjeta['accion']>): HTMLButtonElement {
  const suyo = boton('boton-acento', rotulo, async () => {
    const falla = await hacer();
    if (typeof falla === 'string') dejarAviso(suyo, { estado: falla });
    else pintarParecida(ultima);
  });
  return suyo;
}

let pintada = '';
/** La que se contesta se quita en ese momento: revisarla otra vez tarda. */
let ultima: AltaCheck | null = null;

/** Contesta la que espera respuesta, o null. */
export function pintarParecida(revision: AltaCheck | null): Parecida | null {
  ultima = revision;
  const caja = $('#alta-parecida')!;
  const pregunta = !alta.union && !mudando;
  // A la que usa esa misma carpeta para ese mismo año no se le puede poner otra encima.
  const espera = (una: Parecida) => una.misma || !descartada(una);
  const una = (pregunta && revision?.parecidas?.find(espera)) || null;
  const firma = una ? JSON.stringify([una, alta.ejercicio]) : '';
  ponerOculto(caja, !una);
  if (firma === pintada) return una;
  pintada = firma;
  if (!una) return null;
  const { titulo, texto, accion } = armar(una);
  ponerTexto($('#alta-parecida-titulo')!, titulo);
  const esOtra =
    !una.misma &&
    boton('boton-texto', 'No, es otra', () => {
      contestada(una, true);
      pintarParecida(ultima);
      revisarAlta();
    });
  caja
    .querySelector('.alta-pregunta-cuerpo')!
    .replaceChildren(
      con(nodo('p', 'nota'), ...texto),
      botonesJuntos('bloque-botones', esOtra, accion && botonDe(accion)),
    );
  return una;
}
