// Cómo ve el despacho a cada quien: el nombre del titular, que dice él, y el de las personas que invitó.
import { NOMBRE_TITULAR, nombreLimpio } from '../../../cimientos/nube/comun/palabras.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  conEscape,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import { type PersonRow, TITULAR } from '../comun/registros.ts';
import { SI_ES_OTRA } from '../comun/textos.ts';
import { type Bloque, oFalla } from './bloque.ts';

const CAMBIAR = 'Cambiar nombre';
/** Lo más largo que el despacho guarda de un nombre. */
export const LARGO = 80;

export function campoNombre(etiqueta: string, valor = '', lugar = ''): HTMLInputElement {
  const campo = nodo('input', 'campo');
  Object.assign(campo, { type: 'text', maxLength: LARGO, placeholder: lugar, value: valor });
  Object.assign(campo, { ariaLabel: etiqueta, autocomplete: 'off', spellcheck: false });
  return campo;
}

/** Un campo con sus botones; Intro en el campo es picar el último. */
function forma(campo: HTMLInputElement, botones: HTMLButtonElement[], alMandar: () => unknown) {
  const suya = con(nodo('form', 'nombre-forma'), campo, ...botones);
  botones.at(-1)!.type = 'submit';
  suya.addEventListener('submit', envio => {
    envio.preventDefault();
    alMandar();
  });
  return suya;
}

/** El nombre que el titular escribe y no ha guardado: sigue ahí aunque escoja su papel, que hace otra vez su renglón. */
let miNombreEscrito = '';

/** El nombre del titular, en su renglón. */
export function renglonTuNombre(bloque: Bloque, nombre: string): HTMLElement {
  const renglon = nodo('div', 'tu-nombre');

  function pedirlo() {
    const lugar = 'Tu nombre, como te ve tu equipo';
    const campo = campoNombre('Tu nombre', nombre || miNombreEscrito, lugar);
    campo.addEventListener('input', () => {
      miNombreEscrito = campo.value;
    });
    const guardar = boton('boton-vidrio', 'Guardar');
    const suya = forma(campo, [guardar], async () => {
      const otra = bloque.seLlamaAsi(campo.value);
      if (otra && otra.id !== TITULAR) {
        const escribe = ' ya está en la lista. Escribe también tu segundo apellido.';
        bloque.decir([talCual(otra.nombre), escribe], { falla: true });
        return campo.focus();
      }
      guardar.disabled = true;
      const dicho = await oFalla(
        varemo.miNombre(campo.value),
        'No se pudo guardar tu nombre: intenta otra vez.',
      );
      guardar.disabled = false;
      if ('error' in dicho) {
        bloque.decir(dicho.error, { falla: true });
        campo.focus();
        return;
      }
      bloque.decir([
        'Listo: tu equipo y el socio ya te ven como ',
        talCual(sinPunto(dicho.nombre)),
        '.',
      ]);
      // Con el de antes seguiría firmando; el que escribió él al firmar se queda.
      if (miNombre() === nombre) almacen.setItem('varemo-quien', dicho.nombre);
      nombre = dicho.nombre;
      decirlo();
      void bloque.pintar();
    });
    const sinNombre =
      !nombre &&
      nodo('p', 'detalle', `Todavía no tienes nombre: tu equipo te ve como “${NOMBRE_TITULAR}”.`);
    if (nombre) conEscape(suya, () => decirlo().focus());
    renglon.replaceChildren();
    con(renglon, sinNombre, suya);
    return campo;
  }

  function decirlo(): HTMLButtonElement {
    const cambiar = boton('boton-texto', CAMBIAR, () => pedirlo().focus());
    const texto = con(
      nodo('p', 'detalle'),
      'Tu equipo te ve como ',
      talCual(sinPunto(nombre)),
      '.',
    );
    renglon.replaceChildren(texto, cambiar);
    return cambiar;
  }

  if (nombre) decirlo();
  else pedirlo();
  return renglon;
}

/** Cómo se llama y, a su derecha, cómo cambiárselo. */
export function cambiarNombreDe(
  bloque: Bloque,
  { id, nombre }: PersonRow,
  fila: HTMLElement,
): HTMLElement {
  const renglon = nodo('div', 'tu-nombre persona-nombre');

  async function guardar(nuevo: string) {
    const dicho = await oFalla(
      varemo.nombrePersona({ id, nombre: nuevo }),
      'No se pudo cambiar su nombre: intenta otra vez.',
    );
    if ('error' in dicho) return bloque.decir(dicho.error, { falla: true });
    bloque.decir(['Listo: ahora se llama ', talCual(dicho.nombre || nuevo), ' en Varemo.']);
    decirlo();
    await Promise.all([bloque.pintar(), bloque.pintarCompus()]);
  }

  function cambiarlo() {
    const campo = campoNombre(`El nombre de ${nombre}`, nombre);
    const botones = [
      boton('boton-texto', 'Cancelar', () => decirlo().focus()),
      boton('boton-vidrio', 'Guardar'),
    ];
    const suya = forma(campo, botones, () => {
      const nuevo = nombreLimpio(campo.value);
      if (nuevo.length < 2) {
        bloque.decir('Escribe el nombre de la persona.', { falla: true });
        return campo.focus();
      }
      if (nuevo === nombre) return decirlo().focus();
      const otra = bloque.seLlamaAsi(nuevo);
      if (otra && otra.id !== id) {
        bloque.decir([talCual(otra.nombre), ` ya está en la lista. ${SI_ES_OTRA}`], {
          falla: true,
        });
        return campo.focus();
      }
      const q = preguntaDe('nombrePersona', { antes: nombre, nombre: nuevo });
      const pregunta = preguntaEn(fila, q, () => guardar(nuevo));
      // Con otro nombre, ya no es lo que se preguntó.
      campo.addEventListener('input', () => pregunta?.cerrarPregunta?.(), { once: true });
    });
    // Mientras, el renglón no se hace otra vez.
    suya.dataset.escribe = '';
    renglon.replaceChildren(suya);
    campo.select();
    campo.focus();
  }

  function decirlo(): HTMLButtonElement {
    const cambiar = boton('boton-texto', CAMBIAR, cambiarlo);
    const texto = con(nodo('p', 'detalle'), 'En Varemo se llama ', talCual(sinPunto(nombre)), '.');
    renglon.replaceChildren(texto, cambiar);
    return cambiar;
  }
  decirlo();
  return renglon;
}
