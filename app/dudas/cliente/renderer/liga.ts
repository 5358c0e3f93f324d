// Dónde sube el cliente sus cosas: una liga que se pega una vez y desde entonces va en el correo.

import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { alDecirQueSi, enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { alDejarDeVer, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  type PanelDePregunta,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { decirEn } from '../../../cimientos/piezas/renderer/un_momento.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { esAlguien } from '../../respuestas/comun/palabras.ts';
import type { ClientLink, WeeklyMail } from '../comun/ver.ts';
import { yaQuedo } from './quedo.ts';

let liga: ClientLink | null = null;
let cambiando = false;

const caja = () => $<HTMLInputElement>('#liga-url')!;
const fallo = (frase: string) => decirEn($('#liga-error')!, frase, { falla: frase !== '' });

function cerrarCaja(): void {
  cambiando = false;
  caja().value = '';
  fallo('');
}

export function pintarLiga(nueva: ClientLink | null, prendida = true): void {
  liga = nueva;
  // Quien hace los papeles ve dónde sube el cliente sus cosas: la pone quien lleva la auditoría.
  const soloVe = soloVer !== null || auxiliarEnEquipo();
  const pega = !soloVe && (!liga || cambiando);
  ponerOculto($('#liga-cliente')!, !prendida || (soloVe && !liga));
  ponerOculto($('#liga-guardada')!, pega || !liga);
  ponerOculto($('#liga-cambiar')!, soloVe);
  ponerOculto($('#liga-pegar')!, !pega);
  ponerOculto($('#liga-quitar')!, !liga);
  ponerOculto($('#liga-cancelar')!, !liga);
  ponerTexto($('#liga-guardar')!, liga ? 'Guardar' : 'Guardar la liga');
  if (!liga) return;
  const { sitio, quien, fecha } = liga;
  ponerTexto($('#liga-sitio')!, `su liga de ${sitio}`);
  const porQuien = quien && esAlguien(quien) && `la guardó ${quien}`;
  const como = [porQuien, fecha && `el ${fecha}`].filter(Boolean).join(' ');
  ponerTexto($('#liga-quien')!, como && `· ${como}`);
}

/** Con el correo que ya la lleva, o ya no: quien lo copia en seguida no copia el de antes. */
function quedo(trabajo: Trabajo, nueva: ClientLink | null, correo?: WeeklyMail | null): void {
  if (visor?.trabajo === trabajo) cerrarCaja();
  yaQuedo(trabajo, correo ?? { liga: nueva });
}

async function guardar(): Promise<void> {
  const url = caja().value.trim();
  if (!url) {
    fallo('Pega primero la liga donde el cliente sube sus cosas.');
    caja().focus();
    return;
  }
  const boton = $<HTMLButtonElement>('#liga-guardar')!;
  const en = enEsta();
  const siYaSeFue = paraDecirDespues();
  const yaContesto = enEspera(boton);
  const noSePudo = { error: 'No se pudo revisar la liga; intenta otra vez.' };
  const revisada = await varemo.revisarLiga({ ...en, url }).catch(() => noSePudo);
  yaContesto();
  // Ya se ve otra: lo suyo no se le pregunta ni se le pone a nadie más.
  if (visor?.trabajo !== en.trabajo)
    return siYaSeFue(
      `La liga donde el cliente sube sus cosas no se guardó. ${'error' in revisada ? revisada.error : 'Falta que la confirmes.'}`,
    );
  if ('error' in revisada) return fallo(revisada.error);
  fallo('');
  caja().value = revisada.url;
  preguntaEn(
    $('#liga-pegar'),
    preguntaDe('ligaGuardar', { sitio: revisada.sitio, cambia: liga !== null }),
    async () => {
      const { correo } = await alDecirQueSi(varemo.guardarLiga({ ...en, url: revisada.url }));
      quedo(en.trabajo, { ...revisada, quien: en.quien || null, fecha: null }, correo);
      if (visor?.trabajo === en.trabajo)
        decirEn($('#correo-mensaje')!, 'Guardada: el correo y el mensaje ya la llevan.');
    },
    {
      reemplaza: $('#liga-botones'),
      alCerrar() {
        caja().readOnly = false;
      },
    },
  );
  // Lo que se pregunta es lo que se guarda, también si ya se preguntaba por otra.
  caja().readOnly = true;
}

function quitar(): void {
  const en = enEsta();
  preguntaEn(
    $('#liga-pegar'),
    preguntaDe('ligaQuitar'),
    async () => {
      const { correo } = await alDecirQueSi(varemo.guardarLiga({ ...en, url: null }), 'quitar');
      quedo(en.trabajo, null, correo);
    },
    { reemplaza: $('#liga-botones') },
  );
}

export function iniciarLiga(): void {
  alDejarDeVer(cerrarCaja);
  $('#liga-pegar')!.addEventListener('submit', suceso => {
    suceso.preventDefault();
    void guardar();
  });
  caja().addEventListener('input', () => fallo(''));
  $('#liga-quitar')!.addEventListener('click', quitar);
  $('#liga-cambiar')!.addEventListener('click', () => {
    // Si ésta llegó de otra compu, aquí pudo quedarse la pregunta de la que se iba a guardar.
    $<PanelDePregunta>('#liga-pegar .pregunta-quita')?.cerrarPregunta?.();
    cambiando = true;
    pintarLiga(liga);
    caja().value = liga?.url ?? '';
    caja().select();
  });
  $('#liga-cancelar')!.addEventListener('click', () => {
    cerrarCaja();
    pintarLiga(liga);
  });
}
