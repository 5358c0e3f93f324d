// Lo que concluye quien firma y detiene el informe, en «Lo que espera de ti».
import type { Espera } from '../../../agenda/teespera/comun/teespera.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo, sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { esElQueFirma, sinVerse } from '../../piezas/renderer/socio.ts';
import { type PorConcluir, SE_CONCLUYE } from '../comun/ver.ts';
import { faltaAnotar } from './detiene.ts';

/** Las que ahí tienen sus botones para quien mira, también si trabaja sin despacho. */
function suyas(): PorConcluir[] {
  if (soloVer && !soloVer.socio) return [];
  return (visor?.antes?.porConcluir ?? []).filter(
    ({ tipo }) => esElQueFirma(visor?.[tipo]?.firma) && !sinVerse(SE_CONCLUYE[tipo]),
  );
}

/** Sin despacho nadie más lo pone. Con el primer papel aprobado ya hay qué firmar. */
const faltaQuienFirme = (): boolean =>
  !soloVer &&
  sinDespacho() &&
  (visor?.antes?.impide ?? []).some(({ donde }) => donde === 'socio') &&
  (visor?.avance?.papeles ?? []).some(({ estado }) => estado === 'revisado');

export function esperaAntesDeFirmar(): Espera[] {
  const faltan = suyas().map(({ texto }) => conMinuscula(texto));
  if (faltaAnotar() && !soloVer && !auxiliarEnEquipo())
    faltan.unshift('anotar lo que concluyó un papel');
  if (faltaQuienFirme()) faltan.unshift('decir quién la firma');
  if (faltan.length === 0) return [];
  return [
    {
      clave: 'firmar',
      tono: 'warn',
      titulo: 'Antes de firmar',
      n: faltan.length,
      // Lo que pasa si se deja va primero: el renglón se corta al final.
      detalle: `El informe no se fecha antes de ${enumerar(faltan)}.`,
      boton: faltan.length === 1 ? 'Verlo' : 'Verlos',
    },
  ];
}

/** Arriba de ellas van las cuentas, que pueden ser muchas. */
export function irAAntesDeFirmar(): void {
  const [primera] = suyas();
  irASeccion('#lista-firmar');
  if (faltaQuienFirme()) llevarA($('#firmar-mas > [data-donde="socio"]'));
  else if (faltaAnotar()) llevarA($('#firmar-mas > [data-donde="anotar"]'));
  else if (primera) llevarA($(`#firmar-${primera.tipo}`));
}
