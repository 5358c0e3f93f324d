// A qué correo debe compartir el cliente su carpeta: las cuentas de OneDrive de esta compu.
import { ponerOculto } from '../../piezas/comunes.ts';
import { $, negritas, talCual } from '../../piezas/nodo.ts';
import { varemo } from '../../puente.ts';

export async function pintarCuentasOneDrive(): Promise<void> {
  const linea = await varemo.cuentasOneDrive().catch(() => null);
  const renglon = $('#cliente-onedrive')!;
  ponerOculto(renglon, !linea?.texto);
  // Trae correos y nombres de empresas: se queda como está.
  if (linea?.texto) renglon.replaceChildren(negritas(linea.titulo), ' ', talCual(linea.texto));
}
