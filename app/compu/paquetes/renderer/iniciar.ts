// La pastilla que sale arriba mientras se baja lo nuevo de una versión. Si no se pudo, lo dice la
// revisión de la compu, que se vuelve a hacer al acabar.

import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { refrescarCompu } from '../../faltas/renderer/iniciar.ts';
import type { VistaPaquetes } from '../comun/puente.ts';

let antes: VistaPaquetes['estado'] = 'bien';

export function pintarPaquetes(vista: VistaPaquetes | null): void {
  const { estado = 'bien', texto = '' } = vista ?? {};
  if (texto) ponerTexto($('#aviso-paquetes-texto')!, texto);
  ponerOculto($('#aviso-paquetes')!, estado !== 'instalando');
  const acabo = antes === 'instalando' && estado !== 'instalando';
  antes = estado;
  if (acabo) void refrescarCompu();
}

export function iniciarPaquetes(): void {
  varemo.alEstadoPaquetes(pintarPaquetes);
  void varemo.estadoPaquetes().then(pintarPaquetes, () => {});
}
