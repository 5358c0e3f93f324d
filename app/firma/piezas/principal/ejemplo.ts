// Lo que el socio decide mientras la aplicación se fotografía: nada se anota.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { delSocio } from '../comun/puente.ts';

/** Lo que decidió, en orden: una escena lo lee. */
export const decidioSocioFoto: { tipo: string; como?: string; salida?: string; razon: string }[] =
  [];

export const ejemplo: Respuestas<typeof delSocio> = {
  marchaSocio({ como, razon = '' }) {
    decidioSocioFoto.push({ tipo: 'marcha_concluir', como, razon });
    const mensaje =
      como === 'asi'
        ? 'Concluiste como su papel.'
        : 'Te apartaste de lo que concluyó su papel: se vuelve a concluir.';
    return { ok: true, mensaje };
  },
  incorreccionesConcluir({ razon = '' }) {
    decidioSocioFoto.push({ tipo: 'incorrecciones_concluir', razon });
    return { ok: true, mensaje: 'Quedó con tu nombre lo que concluyes.' };
  },
  auditableDecidir({ salida, razon = '' }) {
    decidioSocioFoto.push({ tipo: 'auditable', salida, razon });
    return { ok: true, mensaje: 'Listo: quedó con tu nombre.' };
  },
};
