// Los renglones de «Personas del despacho»: el del titular y el de cada persona que invitó.
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  comoFunciona,
  renglonQueSeAbre,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  conPregunta,
  noSePudo,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { VistaDeEncargados } from '../../encargados/comun/vista.ts';
import { renglonLleva } from '../../encargados/renderer/persona.ts';
import { alIrse } from '../comun/a_su_cargo.ts';
import { nombreDelPapel } from '../comun/papel.ts';
import { type PeopleView, type PersonRow, TITULAR } from '../comun/registros.ts';
import { OTRA_TUYA } from '../comun/textos.ts';
import type { Bloque } from './bloque.ts';
import { cambioLaGente } from './cambios.ts';
import { cambiarNombreDe, renglonTuNombre } from './nombres.ts';
import { papelDelTitular, segmentoLugar, segmentoPapel } from './papeles.ts';

/** La de su renglón: abierto, sigue así aunque cambie. */
export const claveDePersona = (id: string): string => `persona-${id}`;

const EL_TITULAR = 'itular de la cuenta del despacho';

export function filaDelTitular(
  bloque: Bloque,
  { soyTitular, titular, miNombre = '', nombreTitular }: Omit<PeopleView, 'personas' | 'nota'>,
): HTMLElement {
  const quien = soyTitular ? 'Tú' : nombreTitular && talCual(nombreTitular);
  const titulo = con(nodo('strong'), quien, `${quien ? ', t' : 'T'}${EL_TITULAR}`);
  const { asignado, sinElegir, texto } = titular;
  const falta = sinElegir && pastillas([{ texto: 'Falta tu papel', tono: 'espera' }]);
  return con(
    nodo('div', 'persona-fila titular-fila'),
    renglonTitulo(titulo, falta),
    nodo('p', 'detalle', texto),
    soyTitular && papelDelTitular(bloque, sinElegir ? undefined : asignado),
    soyTitular && renglonTuNombre(bloque, miNombre),
    titular.otraCompu && con(nodo('div', 'bloque-botones'), botonOtraCompu(bloque, miNombre)),
  );
}

/** Si pierde la que usa, con ésta entra en otra y desde ahí le quita el acceso a la perdida. */
function botonOtraCompu(bloque: Bloque, miNombre: string): HTMLButtonElement {
  const suyo = boton('boton-texto', OTRA_TUYA);
  return conPregunta(suyo, 'invitar:titular', () => ({
    q: preguntaDe('invitarMiCompu'),
    reemplaza: suyo,
    async alSi() {
      const dicho = await varemo.invitarPersona({ id: TITULAR });
      if ('error' in dicho) return bloque.noSeInvito(dicho.error);
      const { invitacion: codigo, vence } = dicho;
      await bloque.invitada({ id: TITULAR, quien: miNombre, codigo, vence, otraCompu: true });
    },
  }));
}

function casillaAdministra(bloque: Bloque, persona: PersonRow, fila: HTMLElement): HTMLElement {
  const { id, nombre } = persona;
  const casilla = nodo('input');
  casilla.type = 'checkbox';
  casilla.checked = persona.administra;
  casilla.addEventListener('click', clic => {
    // Se queda como estaba hasta que se conteste.
    clic.preventDefault();
    const si = !persona.administra;
    preguntaEn(fila, preguntaDe('administra', { nombre, si }), async () => {
      const dicho = await varemo.administraPersona({ id, administra: si });
      if ('error' in dicho) throw noSePudo(dicho.error);
      persona.administra = dicho.administra;
      casilla.checked = dicho.administra;
      const ya = dicho.administra
        ? ' ya administra contigo la cuenta del despacho.'
        : ' ya no administra la cuenta del despacho.';
      bloque.decir(['Listo: ', talCual(nombre), ya]);
      // Con eso puede ver las de su equipo.
      void cambioLaGente();
    });
  });
  return con(nodo('label', 'persona-administra'), casilla, 'Administra la cuenta del despacho');
}

/** Quien administra la cuenta sin que esto le toque a quien ve la lista. */
const administraConElTitular = () =>
  nodo('p', 'detalle persona-administra', 'Administra la cuenta del despacho con su titular.');

function botonInvitar(bloque: Bloque, persona: PersonRow): HTMLButtonElement {
  const { id, nombre, estado, invitar } = persona;
  const suyo = boton('boton-texto', invitar);
  const otraCompu = estado === 'activa';
  return conPregunta(suyo, `invitar:${id}`, () => ({
    q: preguntaDe('invitarOtraVez', { nombre, otraCompu, vigente: estado === 'invitada' }),
    reemplaza: suyo,
    async alSi() {
      const dicho = await varemo.invitarPersona({ id });
      if ('error' in dicho) return bloque.noSeInvito(dicho.error);
      const { invitacion: codigo, vence } = dicho;
      await bloque.invitada({ id, quien: nombre, codigo, vence, otraCompu });
    },
  }));
}

function botonQuitar(bloque: Bloque, persona: PersonRow): HTMLButtonElement {
  const { id, nombre, estado, quitar, aSuCargo } = persona;
  const esInvitacion = estado !== 'activa';
  const vencio = estado === 'invitacion_vencida';
  const suyo = boton('boton-texto peligro quitar-acceso', quitar!);
  return conPregunta(suyo, `quitar:${id}`, () => ({
    q: esInvitacion
      ? preguntaDe(vencio ? 'invitacionVencida' : 'invitacion')
      : preguntaDe('quitarAcceso', { deja: aSuCargo ? alIrse(aSuCargo) : '' }),
    peligro: true,
    reemplaza: suyo,
    async alSi() {
      const dicho = await varemo.bajaPersona(id);
      if (!('error' in dicho)) {
        const invitacion = esInvitacion ? ' y su invitación ya no sirve' : '';
        const regresa = `${invitacion}. Para que regrese, se le invita otra vez.`;
        bloque.decir(['Listo: ', talCual(nombre), ` ya no tiene acceso${regresa}`]);
      }
      // Sus compus tampoco entran ya.
      await Promise.all([bloque.pintar(), bloque.pintarCompus()]);
      // Lo dice la pregunta o, si ya no se ve, el chat: quien cerró la hoja no puede creer que sí se le quitó.
      if ('error' in dicho) throw noSePudo(dicho.error);
    },
  }));
}

/** Con lo que se lee de ella cerrada: quién es, su papel y lo que le falta o le falla. */
function renglonDe({ id, nombre, yo, rol, estado, tono, etiqueta, detalle, lugar }: PersonRow) {
  const papel = estado === 'sin_acceso' ? '' : `${nombreDelPapel(rol)} · `;
  return renglonQueSeAbre(
    claveDePersona(id),
    nodo('strong', 'tal-cual', yo ? `${nombre} (tú)` : nombre),
    pastillas([
      { texto: etiqueta, tono },
      lugar && !lugar.lugar && { texto: 'Falta su lugar de Claude', tono: 'espera' },
    ]),
    nodo('span', 'detalle', `${papel}${detalle}`),
  );
}

export function filaDePersona(
  bloque: Bloque,
  dada: PersonRow,
  llevan: VistaDeEncargados | null = null,
): HTMLElement {
  // Lo que se cambie aquí no toca lo que se leyó.
  const persona = { ...dada };
  const { id, nombre, rol, problema, ve, lugar } = persona;
  const { fila, cuerpo } = renglonDe(persona);
  fila.classList.add('persona-fila');
  fila.dataset.persona = id;
  const alGuardar = (dice: string) => {
    bloque.decir(dice);
    void bloque.pintar();
  };
  con(
    cuerpo,
    problema && comoFunciona([problema.arreglo], 'Qué hacer'),
    ve && nodo('p', 'detalle', ve),
    persona.puedeRol && segmentoPapel(bloque, { id, nombre, rol, aSuCargo: persona.aSuCargo }),
    persona.puedeNombre && cambiarNombreDe(bloque, persona, fila),
    llevan && renglonLleva(persona, llevan, { fila, alGuardar }),
    persona.puedeAdministra
      ? casillaAdministra(bloque, persona, fila)
      : persona.administra && administraConElTitular(),
    lugar && nodo('p', lugar.lugar ? 'detalle' : 'detalle falta-lugar', lugar.texto),
    lugar && segmentoLugar(bloque, persona),
    con(
      nodo('div', 'bloque-botones'),
      botonInvitar(bloque, persona),
      persona.quitar && botonQuitar(bloque, persona),
    ),
  );
  return fila;
}
