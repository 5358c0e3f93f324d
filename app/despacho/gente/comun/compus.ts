// Las compus del despacho, en palabras. La nube sabe de quién son, cuándo se usaron y qué auditorías llevan.
import type { Lectura } from '../../../cimientos/nube/comun/registros.ts';
import { cuandoEnLetra } from '../../../cimientos/texto/comun/cuando.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { type Conocidas, lasNombra, lasSolas, nombresDe, soloAhi } from './a_su_cargo.ts';
import { diaDeUso } from './personas.ts';
import { type CompuDeLaNube, type ComputerRow, TITULAR } from './registros.ts';

/** Cuándo se usó y desde cuándo. `conHora`: otra de la misma persona dice los mismos días. */
function seUso(una: CompuDeLaNube, ahora: number, conHora: boolean): string {
  const { entro, primera, ultima, vista } = una;
  // The hour is used only if conHora asks for it and cuandoEnLetra has something to say; otherwise
  // the day of ultima, or “sin fecha” without one.
  const uso =
    (conHora && cuandoEnLetra(vista, ahora)) || (ultima ? diaDeUso(ultima, ahora) : 'sin fecha');
  const desde =
    (conHora && cuandoEnLetra(entro, ahora)) || (primera && `el ${fechaCorta(primera, ahora)}`);
  // With neither an hour nor a first day, the “desde” part is left out whole.
  return `Usó Varemo ${uso}${desde ? ` · desde ${desde}` : ''}`;
}

/** Null si no las hay o no le toca verlas. */
export function vistaCompus(
  { datos }: Lectura,
  ahora = Date.now(),
  conocidas: Conocidas = [],
): ComputerRow[] | null {
  // Null means there is no list to show; an empty list is still a list and gives an empty array.
  if (!Array.isArray(datos?.compus)) return null;
  const todas = datos.compus as CompuDeLaNube[];
  // Quien administra con el titular también tiene las suyas.
  const { de: yo = TITULAR, nombre: miNombre } = todas.find(({ esta }) => esta === true) ?? {};
  return todas.map(una => {
    const { compu, de, lleva, nombre = 'quien es titular de la cuenta', quitada, quito } = una;
    const [esta, tuya] = [una.esta === true, de === yo];
    // Another computer with access, of the same person and with the same first and last days. Two
    // that both give “p2,2026-11-10,2026-11-10” need the hour to be told apart.
    const igual = (otra: CompuDeLaNube) =>
      otra !== una &&
      !otra.quitada &&
      [otra.de, otra.primera, otra.ultima].join() === [de, una.primera, una.ultima].join();
    const suyas = nombresDe(lleva, conocidas);
    const firma = nombresDe(una.firma, conocidas);
    // Worked out even when quito is missing; detalle adds it only when there is a name.
    const porQuien = quito === miNombre ? 'se lo quitaste tú' : `se lo quitó ${quito}`;
    // For puedeQuitar, neither a removed computer nor the one in use can be removed. For the rest,
    // the cloud's puede_quitar decides; if it isn't sent, the reader's own and those that aren't
    // the titular's can be.
    return {
      compu,
      esta,
      tuya,
      delTitular: !tuya && de === TITULAR,
      quitada: Boolean(quitada),
      puedeQuitar: !quitada && !esta && (una.puede_quitar ?? (tuya || de !== TITULAR)),
      titulo: tuya ? (esta ? 'Esta compu (tuya)' : 'Una compu tuya') : `Compu de ${nombre}`,
      detalle: quitada
        ? `Sin acceso desde el ${fechaCorta(quitada, ahora)}${quito ? ` · ${porQuien}` : ''}`
        : seUso(una, ahora, todas.some(igual)) +
          (suyas.length > 0 ? ` · lleva ${lasNombra(suyas)}` : ''),
      soloAhi: soloAhi(
        lasSolas(una.solas, conocidas, ahora),
        (cuales, sola) =>
          `Sólo ahí ${sola ? 'está' : 'están'} ${cuales}: para seguir${sola ? 'la' : 'las'} en otra, se regresa su respaldo.`,
      ).join(' '),
      sinFirma:
        firma.length > 0
          ? `${lasNombra(firma)}. En “Lo que espera de ti” se pide qué socio ${firma.length > 1 ? 'las' : 'la'} firma ahora.`
          : '',
    };
  });
}
