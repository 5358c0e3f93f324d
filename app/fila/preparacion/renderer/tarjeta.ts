// La preparación de la auditoría: su tarjeta mientras no hay papeles y, con papeles ya en marcha, el aviso
// de que falta cerrarla. Las dos dicen cuánto lleva y, si está en pausa, por qué.

import { platicarSobre } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import type { Preparacion } from '../../../cimientos/panel/comun/avance.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, conEtiquetas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { estimado, linea, pausa, SEGUIR, TIEMPO } from '../comun/tiempo.ts';

const TEXTOS = {
  pendiente: {
    titulo: 'Primero, preparar la auditoría',
    texto:
      'Varemo revisa el legajo y las carpetas, te propone los rubros y arma la ficha de la empresa y la guía de fuentes del ejercicio. Te pregunta sólo lo que falte.',
  },
  en_curso: {
    titulo: 'Preparando la auditoría',
    texto:
      'Varemo está revisando el legajo y las carpetas. Si necesita algo, te lo pregunta en el asistente.',
  },
  lista: {
    titulo: 'La auditoría está preparada',
    texto:
      'Escoge con el asistente los rubros con los que quieres empezar; si no sabes cuáles, te los propone con su porqué.',
  },
} as const;

/** En una copia sólo se mira: lo hace la compu que la lleva, con su asistente y su límite. */
const EN_COPIA = {
  pendiente: 'La prepara la compu que la lleva: aquí se ve cómo va.',
  en_curso: 'Varemo está revisando el legajo y las carpetas, en la compu que la lleva.',
  lista: 'Falta escoger los rubros con los que empieza: los escoge la compu que la lleva.',
} as const;
interface LaQuePrepara {
  persona?: string | null;
  prepara_en_pausa?: boolean;
}

/** Con las dos preparándola se gasta doble, y cada una propone lo suyo. */
function laPrepara({ persona, prepara_en_pausa: enPausa }: LaQuePrepara): string {
  const suCompu = persona ? `la compu de ${persona}` : 'otra compu de tu equipo';
  const como = enPausa
    ? `Está en pausa en ${suCompu}, que la empezó`
    : `La está preparando ${suCompu}`;
  return `${como}: lo que decida llega aquí solo, y no hace falta prepararla otra vez.`;
}
const LA_PAUSO_SU_COMPU = 'La pausó quien la lleva: sigue cuando se lo pida a su asistente.';
const POR_SU_LIMITE = 'En pausa por el límite de Claude de quien la lleva';
const AVISO = 'aviso-preparacion';
const EN_CURSO = 'La preparación sigue en curso';
const CADA_RATO = 30_000;
/** Más que un fin de semana largo: con eso sin saber de ella, la compu que la preparaba puede no volver. */
const NO_VUELVE = 4 * 86_400_000;

interface Tiempo {
  caja: HTMLElement;
  pintar(preparacion: Preparacion | undefined): void;
}

/** Cuánto lleva, su pausa y «Seguir con la preparación»: lo mismo en la tarjeta y en el aviso. */
function crearTiempo(donde: string): Tiempo {
  const lleva = nodo('p', 'chip azul');
  const [titulo, texto] = [nodo('strong'), nodo('span')];
  const enPausa = con(nodo('p', 'pausa-de-preparar'), titulo, ' ', texto);
  const caja = nodo('div', 'como-va-de-preparar');
  const seguir = botonPedir('Seguir con la preparación', 'seguir-preparacion', {
    ...SEGUIR,
    clase: 'boton-acento',
    pregunta: 'seguirPreparacion',
    en: caja,
  });
  for (const [parte, id] of [
    [lleva, 'tiempo'],
    [enPausa, 'pausa'],
    [seguir, 'seguir'],
  ] as const)
    parte.id = `${donde}-${id}`;
  return {
    caja: con(caja, lleva, enPausa, seguir),
    pintar(preparacion) {
      const dice = linea(preparacion);
      ponerOculto(lleva, !dice);
      ponerTexto(lleva, dice ?? '');
      const suya = pausa(preparacion);
      ponerOculto(enPausa, !suya);
      const dicha = soloVer && suya?.sola ? POR_SU_LIMITE : suya?.titulo;
      ponerTexto(titulo, dicha ? `${dicha}.` : '');
      const alla = soloVer && suya?.sola === false;
      ponerTexto(texto, alla ? LA_PAUSO_SU_COMPU : (suya?.texto ?? ''));
      enPausa.classList.toggle('sola', suya?.sola ?? false);
      ponerOculto(seguir, !suya || suya.sola);
      ponerOculto(caja, !dice && !suya);
    },
  };
}

let tarjeta: Tiempo | null = null;
let aviso: (Tiempo & { texto: HTMLElement }) | null = null;

function enLaTarjeta(): Tiempo {
  const nueva = crearTiempo('preparar');
  $('#preparar-texto')!.after(nueva.caja);
  return nueva;
}

function enElAviso() {
  const texto = nodo('p');
  const tiempo = crearTiempo(AVISO);
  const despues = 'Al cerrarla aparecen la rutina del día y “Revisar lo nuevo”.';
  const botones = con(nodo('div', 'aviso-botones'), $('#cerrar-preparacion')!);
  armarAviso(AVISO, 'preparar', EN_CURSO, texto, tiempo.caja, nodo('p', 'nota', despues), botones);
  return { ...tiempo, texto };
}

function pintarTiempo(): void {
  if (!visor) return;
  const { avance, prepMedidas, prepLegajoMb } = visor;
  const preparacion = avance?.preparacion;
  tarjeta?.pintar(preparacion);
  aviso?.pintar(preparacion);
  const sigue = preparacion?.estado === 'en_curso' && !preparacion.pausa;
  const otras = estimado(prepMedidas ?? [], prepLegajoMb);
  ponerOculto($('#preparar-horas')!, !sigue);
  ponerTexto($('#preparar-horas')!, otras ? `${TIEMPO} ${otras}` : TIEMPO);
}

export const pintores: readonly Pintor[] = [
  {
    de: ['ejercicio', 'avance', 'prepMedidas', 'prepLegajoMb', 'fechas', 'equipo'],
    pintar({ ejercicio, avance, sinLeer, equipo }) {
      const { estado = 'pendiente', nota } = avance?.preparacion ?? {};
      const hayPapeles = Boolean(avance?.papeles.length);
      // Un avance que no se pudo leer no es una auditoría por preparar.
      const porPreparar = Boolean(ejercicio) && !hayPapeles && !sinLeer.includes('avance');
      ponerOculto($('#visor-preparar')!, !porPreparar);
      const alla =
        estado === 'pendiente' &&
        !soloVer &&
        equipo?.espera?.compus.find(
          ({ preparando, publicado = '' }) =>
            preparando && Date.now() - Date.parse(publicado) < NO_VUELVE,
        );
      if (porPreparar) {
        tarjeta ??= enLaTarjeta();
        const cual = estado in TEXTOS ? estado : 'pendiente';
        const { titulo, texto } = TEXTOS[cual];
        ponerTexto($('#preparar-titulo')!, titulo);
        const dice = alla ? laPrepara(alla) : soloVer ? EN_COPIA[cual] : texto;
        conEtiquetas(
          $('#preparar-texto')!,
          (estado === 'en_curso' && conPunto(nota ?? '')) || dice,
        );
        ponerOculto($('#preparar-auditoria')!, estado !== 'pendiente');
        ponerOculto($('#preparar-rubros')!, estado !== 'lista' || soloVer !== null);
      }
      const enPausa = pausa(avance?.preparacion);
      // En pausa no está revisando nada: lo que sigue lo dice ella.
      ponerOculto($('#preparar-texto')!, enPausa !== null && !nota);
      const sinCerrar = hayPapeles && estado !== 'lista' && !alla && !yaCerrada();
      ponerOculto($(`#${AVISO}`)!, !sinCerrar);
      if (sinCerrar) {
        aviso ??= enElAviso();
        // Que sigue en curso ya lo dice su título.
        ponerOculto(aviso.texto, !nota);
        conEtiquetas(aviso.texto, conPunto(nota ?? ''));
        cabezaAviso(AVISO, {
          titulo: EN_CURSO,
          pastillas: enPausa ? [{ texto: 'En pausa', tono: 'warn' }] : [],
        });
      }
      pintarTiempo();
    },
  },
];

export function iniciarPreparacion(): void {
  $('#preparar-rubros')!.addEventListener('click', () =>
    platicarSobre({
      donde: 'Preparación',
      titulo: 'Escoger los rubros',
      contexto: 'la auditoría ya está preparada y falta escoger con cuáles empieza',
    }),
  );
  // «Lleva 4 h» avanza solo.
  setInterval(pintarTiempo, CADA_RATO);
}
