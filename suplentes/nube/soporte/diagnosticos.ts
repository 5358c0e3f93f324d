// Los diagnósticos que mandan las compus, con despacho o sin él. Como la de verdad, los revisa otra vez
// antes de guardarlos y les pone un folio.
import { randomBytes } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { esRegistro, textos } from '../../../app/cimientos/nucleo/comun/formas.ts';
import { armar } from '../../../app/soporte/diagnostico/comun/armar.ts';
import type { Diagnostic } from '../../../app/soporte/diagnostico/comun/registros.ts';
import { diaDe, type Pedido, rechazar } from '../pedido.ts';

declare module '../datos.ts' {
  interface Despacho {
    diagnosticos: DiagnosticoRecibido[];
  }
}

export interface DiagnosticoRecibido {
  id: string;
  folio: string;
  envio: string | null;
  compu: string | null;
  dia: string;
  diagnostico: Diagnostic;
  /** Llegó justo como se guarda: a la compu que lo mandó no se le fue nada en su revisión. */
  limpio: boolean;
}

/** Los que recibe en un día de una misma compu. */
export const AL_DIA = 100;

function revisar(dicho: unknown): Pick<DiagnosticoRecibido, 'diagnostico' | 'limpio'> {
  if (!esRegistro(dicho) || !esRegistro(dicho.datos))
    return rechazar(400, 'No se entendió el diagnóstico: actualiza Varemo y vuelve a mandarlo.');
  const lista = (que: string) => textos(dicho[que]);
  const { diagnostico } = armar({
    origen: dicho.origen,
    falla: String(dicho.falla ?? ''),
    datos: dicho.datos,
    preparar: lista('preparar').join('\n'),
    app: lista('app'),
    actualizador: lista('actualizador'),
    shipit: lista('shipit'),
    corrida: lista('corrida'),
  });
  return { diagnostico, limpio: isDeepStrictEqual(diagnostico, dicho) };
}

export function recibir({ despacho, cuerpo, envio, compu, ahora }: Omit<Pedido, 'persona'>) {
  const { diagnosticos } = despacho;
  let suyo = diagnosticos.find(uno => envio !== null && uno.envio === envio);
  if (!suyo) {
    const dia = diaDe(ahora);
    if (diagnosticos.filter(uno => uno.compu === compu && uno.dia === dia).length >= AL_DIA)
      rechazar(429, '');
    const clave = randomBytes(3).toString('hex');
    const [fecha, hora] = new Date(ahora)
      .toISOString()
      .slice(0, 19)
      .replace(/[-:]/g, '')
      .split('T');
    suyo = {
      id: `D-${fecha}-${hora}-${clave}`,
      folio: `D-${clave.toUpperCase()}`,
      envio,
      compu,
      dia,
      ...revisar(cuerpo.diagnostico),
    };
    diagnosticos.push(suyo);
  }
  return { ok: true, id: suyo.id, folio: suyo.folio };
}
