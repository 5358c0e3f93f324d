// Desde qué año firma un socio la empresa, de uno en uno.
import { rotulo } from '../../../../cimientos/piezas/renderer/campos/formas.ts';
import { adorno, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';

const EL_PRIMERO = 1950;

/** `valor` es null si es el de la auditoría: apenas empieza. `alEscoger` recibe el que se escoge. */
export function desdeQueAno(
  empieza: number,
  deLaAuditoria: number,
  alEscoger: (ano: string) => void,
) {
  const dice = nodo('output');
  const paso = (nombre: string, trazo: string, cuanto: number) => {
    const boton = con(nodo('button', 'press'), adorno(`trazo ${trazo}`));
    boton.ariaLabel = nombre;
    boton.addEventListener('click', () => {
      poner(ano + cuanto);
      alEscoger(String(ano));
    });
    return boton;
  };
  const menos = paso('Un año antes', 'menos', -1);
  const mas = paso('Un año después', 'mas', 1);
  let ano = empieza;
  function poner(cual: number) {
    ano = Math.max(EL_PRIMERO, Math.min(deLaAuditoria, cual));
    dice.value = String(ano);
    mas.disabled = ano >= deLaAuditoria;
    menos.disabled = ano <= EL_PRIMERO;
  }
  poner(empieza);
  const pasos = con(nodo('div', 'stepper calidad-desde'), menos, dice, mas);
  pasos.role = 'group';
  pasos.ariaLabel = '¿Desde qué año firmas esta empresa?';
  return {
    elemento: con(nodo('div'), rotulo(pasos.ariaLabel), pasos),
    valor: () => (ano >= deLaAuditoria ? null : ano),
  };
}
