// La pastilla que sale arriba mientras se baja lo nuevo de una versión. Si no se pudo, lo dice la
// revisión de la compu, que se vuelve a hacer al acabar.
import type { VistaPaquetes } from '../../comun/paquetes/puente.ts';
import { refrescarCompu } from '../compu/iniciar.ts';
import { ponerVecinosDeCompu } from '../compu/vecinos.ts';
import { FOTO } from '../pagina.ts';
import { ponerOculto, ponerTexto } from '../piezas/comunes.ts';
import { $ } from '../piezas/nodo.ts';
import { varemo } from '../puente.ts';

let antes: VistaPaquetes['estado'] = 'bien';

export function pintarPaquetes(vista: VistaPaquetes | null): void {
  const { estado = 'bien', texto = '' } = vista ?? {};
  if (texto) ponerTexto($('#aviso-paquetes-texto')!, texto);
  ponerOculto($('#aviso-paquetes')!, estado !== 'instalando');
  const acabo = antes === 'instalando' && estado !== 'instalando';
  antes = estado;
  if (acabo && !FOTO) void refrescarCompu();
}

export function iniciarPaquetes(): void {
  ponerVecinosDeCompu({ bajarPaquetes: () => varemo.revisarPaquetes() });
  varemo.alEstadoPaquetes(pintarPaquetes);
  void varemo.estadoPaquetes().then(pintarPaquetes, () => {});
}
