// Las compus del despacho, en palabras. La nube sólo sabe de quién son y cuándo se usaron.
import type { Lectura } from '../../../cimientos/nube/comun/registros.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { diaDeUso } from './personas.ts';
import { type CompuDeLaNube, type ComputerRow, TITULAR } from './registros.ts';

/** Null si no las hay o no le toca verlas. */
export function vistaCompus({ datos }: Lectura, ahora = Date.now()): ComputerRow[] | null {
  if (!Array.isArray(datos?.compus)) return null;
  const todas = datos.compus as CompuDeLaNube[];
  // Quien administra con el titular también tiene las suyas.
  const yo = todas.find(({ esta }) => esta === true)?.de ?? TITULAR;
  return todas.map(una => {
    const { compu, de, nombre = 'quien es titular de la cuenta', primera, ultima } = una;
    const { quitada, quito } = una;
    const [esta, tuya] = [una.esta === true, de === yo];
    const uso = `Usó Varemo ${ultima ? diaDeUso(ultima, ahora) : 'sin fecha'}`;
    return {
      compu,
      esta,
      tuya,
      delTitular: !tuya && de === TITULAR,
      quitada: Boolean(quitada),
      puedeQuitar: !quitada && !esta && (una.puede_quitar ?? (tuya || de !== TITULAR)),
      titulo: tuya ? (esta ? 'Esta compu (tuya)' : 'Una compu tuya') : `Compu de ${nombre}`,
      detalle: quitada
        ? `Sin acceso desde el ${fechaCorta(quitada, ahora)}${quito ? ` · se lo quitó ${quito}` : ''}`
        : uso + (primera ? ` · desde el ${fechaCorta(primera, ahora)}` : ''),
    };
  });
}
