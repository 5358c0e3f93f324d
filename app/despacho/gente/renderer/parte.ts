// «Personas del despacho», en la hoja de la cuenta: quién usa la cuenta del despacho, qué papel tiene cada quien y con
// qué compus. Sólo la ve quien administra la cuenta.

import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { desplazarA, zonaQueDesplaza } from '../../../cimientos/piezas/renderer/desplazar.ts';
import { avisoCorto } from '../../../cimientos/piezas/renderer/hojas/ayuda.ts';
import { conBorrador } from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar, trasElCuadro } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { abiertasAqui } from '../../../cimientos/piezas/renderer/pliegues/abiertas.ts';
import { comoFunciona, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { leerAlHaberRed } from '../../cuenta/renderer/hoja.ts';
import type { VistaDeEncargados } from '../../encargados/comun/vista.ts';
import { type PeopleView, type PersonRow, TITULAR } from '../comun/registros.ts';
import {
  conAlgoMal,
  mismoNombre,
  OTRA_TUYA,
  resumenDeLaGente,
  SI_ES_OTRA,
} from '../comun/textos.ts';
import { type Bloque, oFalla } from './bloque.ts';
import { alCambiarLaGente, cambioLaGente } from './cambios.ts';
import { seccionCompus } from './compus.ts';
import { claveDePersona, filaDelTitular, filaDePersona } from './filas.ts';
import {
  anotarInvitacion,
  hayInvitaciones,
  pintarInvitaciones,
  soltarInvitaciones,
} from './invitaciones.ts';
import { campoNombre } from './nombres.ts';
import { vecinos } from './vecinos.ts';

const NO_SE_LEYO = 'No se pudo leer a tu gente.';
const PARA_QUE = 'Quién usa la cuenta del despacho y qué papel tiene cada quien.';
const COMO_FUNCIONA = [
  'Cada quien entra con su propia cuenta de Claude. Lo que alguien insiste sin fundamento contra un aviso del asistente lo autoriza sólo el socio que firma esa auditoría, desde su cuenta (se elige al prepararla entre los socios); el encargado, para eso, es como cualquier persona.',
  'Quien administra la cuenta con el titular (pensado para un socio) invita, quita personas, da papeles y quita compus con su propio acceso, nunca con la credencial completa del despacho. Del titular sólo quita una compu perdida, y a sí mismo no se da papel. Ver las copias de las auditorías le viene de ser socio.',
];
const NADIE =
  'Todavía no invitas a nadie. Cada persona entra con su propio acceso, que le puedes quitar cuando quieras; la cuenta del despacho se queda con su titular.';

const LA_LISTA = 'personas';
/** El titular, los primeros y a quien le pase algo: con muchas personas, lo de abajo no queda lejos. */
const A_LA_VEZ = 6;
/** Cuánto se queda a la vista lo que se acaba de decir, esté donde esté la persona. */
const A_LA_VISTA = 8000;

type Renglon =
  | { clase: 'titular'; vista: Omit<PeopleView, 'personas' | 'nota'> }
  | { clase: 'nota'; texto: string }
  | { clase: 'persona'; persona: PersonRow; llevan: VistaDeEncargados | null };

function renglonesDe(
  { personas, nota, ...vista }: PeopleView,
  llevan: VistaDeEncargados | null,
): Renglon[] {
  const dice = personas.length > 0 ? nota : NADIE;
  return [
    { clase: 'titular', vista },
    ...(dice ? [{ clase: 'nota' as const, texto: dice }] : []),
    ...personas.map(persona => {
      const lleva = persona.rol === 'encargado' && persona.estado !== 'sin_acceso';
      return { clase: 'persona' as const, persona, llevan: lleva ? llevan : null };
    }),
  ];
}

/** Su renglón lleva algo en amarillo. */
const pideAlgo = (persona: PersonRow): boolean =>
  conAlgoMal(persona) || (persona.lugar !== null && !persona.lugar.lugar);

/** Lo que las demás partes de la cuenta dicen de la gente. */
const quienesSon = (personas: readonly PersonRow[]) =>
  JSON.stringify(personas.map(({ id, nombre, rol, estado }) => [id, nombre, rol, estado]));

export function bloquePersonas(): Parte {
  const lista = con(nodo('div', 'filas personas-lista'), nodo('p', 'nota chica', 'Revisando…'));
  const aviso = avisoCorto();
  aviso.hidden = true;
  const mensaje = nodo('p', 'mensaje-campo personas-mensaje');
  mensaje.role = 'status';
  const tarjetas = nodo('div', 'filas invitaciones');
  let personas: readonly PersonRow[] = [];
  let leida: PeopleView | null = null;
  /** Como ve su equipo al titular; otra compu para él sólo la invita él. */
  let titular: ReturnType<Bloque['seLlamaAsi']>;
  let llevan: VistaDeEncargados | null = null;
  let ultima = 0;
  let reloj: ReturnType<typeof setTimeout> | undefined;

  /** De él depende la guía que lleva su invitación. */
  const papelDe = (id: string) =>
    id === TITULAR ? 'socio' : (personas.find(una => una.id === id)?.rol ?? null);

  const bloque: Bloque = {
    decir(frase, { falla = false } = {}) {
      const abajo = () => compus.seccion.getBoundingClientRect().top;
      const antes = abajo();
      mensaje.replaceChildren();
      con(mensaje, ...(typeof frase === 'string' ? [frase] : frase));
      // Quien está en las compus las sigue viendo en el mismo lugar.
      const hoja = zonaQueDesplaza(parte);
      if (hoja && antes < hoja.getBoundingClientRect().bottom / 2)
        desplazarA(hoja, hoja.scrollTop + abajo() - antes);
      const noSePudo = falla && mensaje.textContent;
      mensaje.classList.toggle('es-error', Boolean(noSePudo));
      // Quien ya cerró la hoja creería que sí quedó.
      if (noSePudo && !mensaje.checkVisibility()) paraDecirDespues()(noSePudo);
      mensaje.classList.add('recien');
      clearTimeout(reloj);
      reloj = setTimeout(() => mensaje.classList.remove('recien'), A_LA_VISTA);
    },
    async pintar() {
      const esta = ++ultima;
      const dicho = await oFalla(varemo.personas(), NO_SE_LEYO);
      // Una lectura vieja que acaba después no regresa a la gente de antes.
      if (esta !== ultima) return;
      if (!dicho || 'error' in dicho) {
        const falla = dicho?.error || NO_SE_LEYO;
        // Lo último que se vio se queda: ahí dice la pregunta si se quitó un acceso.
        if (leida) ponerLaGente({ ...leida, nota: falla });
        else lista.replaceChildren(nodo('p', 'nota chica', falla));
        leerAlHaberRed(parte, bloque.pintar);
        return;
      }
      leida = dicho;
      const antes = quienesSon(personas);
      personas = dicho.personas;
      titular = dicho.soyTitular
        ? { id: TITULAR, nombre: dicho.miNombre ?? '', invitar: OTRA_TUYA }
        : { id: TITULAR, nombre: dicho.nombreTitular ?? '' };
      if (antes !== '[]' && antes !== quienesSon(personas)) void cambioLaGente(parte);
      ponerOculto(aviso, false);
      resumenDeParte(parte, resumenDeLaGente(dicho));
      ponerLaGente(dicho);
      soltarInvitaciones(personas);
      pintarInvitaciones(tarjetas, papelDe);
      if (personas.some(({ rol }) => rol === 'encargado')) void ponerLoQueLlevan(dicho, esta);
    },
    pintarCompus: () => compus.pintar(),
    noSeInvito(error) {
      bloque.decir(error, { falla: true });
      // Pudo perderse sólo la respuesta: si ya está en la lista, no se agrega otra vez.
      return bloque.pintar();
    },
    seLlamaAsi: nombre =>
      [...(titular ? [titular] : []), ...personas].find(una => mismoNombre(una.nombre, nombre)),
    async invitada(una) {
      anotarInvitacion(una);
      // Su renglón, donde se le da su papel, es el último.
      abiertasAqui.add(LA_LISTA).add(`fila:${claveDePersona(una.id)}`);
      bloque.decir('');
      pintarInvitaciones(tarjetas, papelDe);
      await bloque.pintar();
      // El botón pudo estar lejos, y el código no se vuelve a enseñar. Al cerrarse, la pregunta regresa la hoja a donde estaba.
      trasElCuadro(() =>
        tarjetas.firstElementChild?.scrollIntoView({ block: 'nearest', behavior: comoDesplazar() }),
      );
    },
  };

  function ponerLaGente(vista: PeopleView): void {
    const como = {
      clave: (uno: Renglon) => (uno.clase === 'persona' ? uno.persona.id : uno.clase),
      siempre: (uno: Renglon) => uno.clase === 'persona' && pideAlgo(uno.persona),
      fila(uno: Renglon) {
        if (uno.clase === 'titular') return filaDelTitular(bloque, uno.vista);
        if (uno.clase === 'nota') return nodo('p', 'nota chica', uno.texto);
        return filaDePersona(bloque, uno.persona, uno.llevan);
      },
    };
    ponerLista(lista, renglonesDe(vista, llevan), como, LA_LISTA, A_LA_VEZ);
  }

  /** Se agrega al llegar; si no se pudo leer, no sale. */
  async function ponerLoQueLlevan(vista: PeopleView, esta: number): Promise<void> {
    const dichas = await varemo.encargados().catch(() => null);
    if (esta !== ultima) return;
    llevan = dichas && 'lleva' in dichas ? dichas : null;
    ponerLaGente(vista);
  }

  const campo = campoNombre('Nombre de la persona que invitas', '', 'Nombre de la persona');
  const borrador = conBorrador(campo, () => llaveDe('invitar', miNombre() || 'titular'));
  borrador.traer();
  const invitar = boton('boton-acento', 'Invitar');
  invitar.type = 'submit';
  const forma = con(nodo('form', 'personas-forma'), campo, invitar);
  forma.addEventListener('submit', async envio => {
    envio.preventDefault();
    const nombre = campo.value.trim();
    if (!nombre) {
      bloque.decir('Escribe el nombre de la persona que vas a invitar.', { falla: true });
      return campo.focus();
    }
    invitar.disabled = true;
    // Quien también administra la cuenta la pudo invitar desde su compu.
    await bloque.pintar();
    const suya = bloque.seLlamaAsi(nombre);
    if (suya) {
      invitar.disabled = false;
      const usa = suya.invitar ? `: usa “${suya.invitar}” en su renglón` : '';
      const dice = ` ya está en la lista${usa}. ${SI_ES_OTRA}`;
      return bloque.decir([talCual(suya.nombre), dice], { falla: true });
    }
    const dicho = await oFalla(
      varemo.invitarPersona({ nombre }),
      'No se pudo invitar: intenta otra vez.',
    );
    invitar.disabled = false;
    if ('error' in dicho) return bloque.noSeInvito(dicho.error);
    // Quien invita a varios ya pudo escribir el que sigue.
    if (campo.value.trim() === nombre) {
      campo.value = '';
      borrador.quitar();
    }
    const { id, vence, invitacion: codigo } = dicho;
    await bloque.invitada({ id, quien: nombre, codigo, vence, otraCompu: false });
  });

  const compus = seccionCompus(bloque);
  /** Con muchas personas, lo que se viene a hacer queda lejos. */
  const irA = (texto: string, donde: HTMLElement, foco?: HTMLElement) =>
    boton('liga', texto, () => {
      // Las compus pudieron no leerse.
      (donde.checkVisibility() ? donde : forma).scrollIntoView({
        block: 'center',
        behavior: comoDesplazar(),
      });
      foco?.focus({ preventScroll: true });
    });
  const paraQue = con(
    nodo('p', 'nota', `${PARA_QUE} Abajo `),
    irA('invitas a alguien', forma, campo),
    ' y ',
    irA('le quitas el acceso a una compu perdida', compus.seccion),
    '.',
  );
  const parte = parteHoja(
    'Personas del despacho',
    'equipo',
    paraQue,
    comoFunciona(COMO_FUNCIONA),
    lista,
    forma,
    aviso,
    mensaje,
    tarjetas,
    vecinos.responsables?.(),
    compus.seccion,
  );
  parte.classList.add('personas-parte');

  /** Un solo botón principal: el de la pregunta abierta, el de copiar la invitación o «Invitar». */
  function elPrincipal() {
    const pregunta = parte.querySelector('.pregunta-quita') !== null;
    const poner = (uno: Element, si: boolean) => {
      uno.classList.toggle('boton-acento', si);
      uno.classList.toggle('boton-vidrio', !si);
    };
    poner(invitar, !pregunta && !hayInvitaciones());
    // De varias invitaciones, la que sigue por mandar es la última: la de arriba.
    for (const [i, copiar] of [...tarjetas.querySelectorAll('.copiar-mensaje')].entries())
      poner(copiar, i === 0 && !pregunta);
  }
  new MutationObserver(elPrincipal).observe(parte.parteCuerpo, { childList: true, subtree: true });

  // Quien entró con su invitación mientras tanto ya sale con acceso, y su compu en la lista.
  parte.parteBoton.addEventListener('click', () => {
    if (parte.parteBoton.ariaExpanded !== 'true') return;
    void bloque.pintar();
    void compus.pintar();
  });
  alCambiarLaGente(parte, bloque.pintar);
  pintarInvitaciones(tarjetas, papelDe);
  void bloque.pintar();
  void compus.pintar();
  return parte;
}
