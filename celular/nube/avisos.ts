// Prender los avisos de este celular: los lleva quien hace su navegador, y la nube sólo sabe a dónde mandarlos.
import type { Origen } from '../copia/registros.ts';
import { esIphone, instalada } from '../marco/aparato.ts';
import { type Hablar, SinAcceso } from './hablar.ts';
import { Negado, SinSenal } from './pedir.ts';

const RUTA = '/v1/celulares/avisos';

export const crearAvisos = (hablar: Hablar): Pick<Origen, 'avisos' | 'cambiarAvisos'> => ({
  async avisos() {
    const puede = 'PushManager' in window && 'Notification' in window;
    if (!puede) return esIphone() && !instalada() ? 'instalar' : 'no_hay';
    // Los que se apagaron en la configuración del celular no están prendidos, diga lo que diga la nube.
    const hay = await (await navigator.serviceWorker.ready).pushManager.getSubscription();
    return hay && Notification.permission === 'granted' ? 'prendidos' : 'apagados';
  },
  async cambiarAvisos(prender) {
    try {
      const { pushManager } = await navigator.serviceWorker.ready;
      if (!prender) {
        await hablar('POST', RUTA, { direccion: null });
        await (await pushManager.getSubscription())?.unsubscribe();
        return { ok: true };
      }
      if ((await Notification.requestPermission()) !== 'granted')
        return { error: 'Tu celular no los deja: se permiten en su configuración.' };
      const { llave } = await hablar('GET', RUTA);
      const suyos = await pushManager.subscribe({
        userVisibleOnly: true,
        applicationServerKey: String(llave),
      });
      await hablar('POST', RUTA, { direccion: suyos.endpoint }).catch(async error => {
        // La nube no sabe a dónde mandarlos: no están prendidos.
        await suyos.unsubscribe();
        throw error;
      });
      return { ok: true };
    } catch (error) {
      if (error instanceof SinAcceso) throw error;
      const suya = error instanceof SinSenal || error instanceof Negado;
      return { error: suya ? error.message : 'Tu celular no los pudo prender; intenta otra vez.' };
    }
  },
});

/** Los que prendió con el acceso de antes ya no le llegan a nadie: se verían prendidos. */
export async function soltarAvisos(): Promise<void> {
  const suyo = await navigator.serviceWorker?.getRegistration();
  await (await suyo?.pushManager?.getSubscription())?.unsubscribe();
}
