// Lo que el protocolo del navegador no sabe hacer y una extensión sí: zoom de verdad, avisos del
// sistema, tiempo sin uso y no dejar dormir la compu. El escritorio llama a estas funciones.
let inactivaDesde = null;
const UMBRAL = 60;
chrome.idle.setDetectionInterval(UMBRAL);
chrome.idle.onStateChanged.addListener(estado => {
  // Bloquearla después no vuelve a empezar la cuenta.
  inactivaDesde = estado === 'active' ? null : (inactivaDesde ?? Date.now() - UMBRAL * 1000);
  globalThis.cambioElUso?.(estado === 'active' ? 'si' : 'no');
});

const pestana = async () => (await chrome.tabs.query({}))[0];

globalThis.escritorio = {
  async zoom(factor) {
    const { id } = await pestana();
    if (Math.abs((await chrome.tabs.getZoom(id)) - factor) > 0.001)
      await chrome.tabs.setZoom(id, factor);
  },
  async llamar() {
    const { windowId } = await pestana();
    await chrome.windows.update(windowId, { drawAttention: true });
  },
  despierta(si) {
    if (si) chrome.power.requestKeepAwake('system');
    else chrome.power.releaseKeepAwake();
  },
  segundosSinUso: () =>
    inactivaDesde === null ? 0 : Math.round((Date.now() - inactivaDesde) / 1000),
  notificar: (id, title, message) =>
    chrome.notifications.create(id, { type: 'basic', title, message, iconUrl: 'icono.png' }),
};
chrome.notifications.onClicked.addListener(id => {
  chrome.notifications.clear(id);
  globalThis.avisoPicado?.(id);
});
