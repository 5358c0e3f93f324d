// A qué correo debe compartir el cliente su carpeta: las cuentas de OneDrive de esta compu.
import { ponerOculto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $, negritas, talCual } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';

export async function pintarCuentasOneDrive(): Promise<void> {
  const linea = await varemo.cuentasOneDrive().catch(() => null);
  const renglon = $('#cliente-onedrive')!;
  ponerOculto(renglon, !linea?.texto);
  // Trae correos y nombres de empresas: se queda como está.
  if (linea?.texto) renglon.replaceChildren(negritas(linea.titulo), ' ', talCual(linea.texto));
}
