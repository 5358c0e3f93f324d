// El permiso para avisarle a la persona en su compu: el primer aviso es lo que hace que la compu pregunte.
import type { Escritorio } from '../../../../escritorio/tipos.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import type { PermisoDeAvisos } from '../comun/puente.ts';

const TARDA = 6000;
const TITULO = 'Así te avisa Varemo';
const DE_SOCIO = 'Cuando llega un papel que pediste o si algo falla.';
const DE_TODOS = 'Cuando un papel termina, cuando el asistente te pregunta algo o si algo falla.';

const SIN_AVISOS = 'Esta compu no tiene avisos de la compu: Varemo te lo dirá en su ventana.';
const SIN_PERMISO: Partial<Record<NodeJS.Platform, string>> = {
  darwin:
    'Tu Mac no dejó que Varemo te avise. Prende los avisos de Varemo en la configuración de avisos de tu Mac.',
  win32:
    'Tu compu no dejó que Varemo te avise. Prende los avisos de Varemo en la configuración de notificaciones de Windows.',
};
const AJUSTES: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'x-apple.systempreferences:com.apple.Notifications-Settings.extension',
  win32: 'ms-settings:notifications',
};

interface Piezas {
  escritorio: Pick<Escritorio, 'notificar' | 'abrirConSuPrograma'>;
  plataforma: NodeJS.Platform;
  /** Lo que se espera a que la compu conteste. */
  tarda?: number;
}

export function crearPermiso({ escritorio, plataforma, tarda = TARDA }: Piezas) {
  return {
    async pedir(socio: boolean): Promise<PermisoDeAvisos> {
      const aviso = { titulo: TITULO, texto: socio ? DE_SOCIO : DE_TODOS };
      const seVio = await aLoMas(
        tarda,
        escritorio.notificar(aviso).catch(() => false),
      );
      if (seVio === null) return { ok: true, pregunta: true };
      if (seVio) return { ok: true };
      const error = SIN_PERMISO[plataforma];
      return { error: error ?? SIN_AVISOS, ajustes: error !== undefined };
    },
    async abrirAjustes(): Promise<boolean> {
      const donde = AJUSTES[plataforma];
      return donde !== undefined && escritorio.abrirConSuPrograma(donde).catch(() => false);
    },
  };
}
