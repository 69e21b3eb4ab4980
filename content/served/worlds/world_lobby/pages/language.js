// A page holds its text in several languages, and shows the one that the browser asks for, else the first.
const texts = [...document.querySelectorAll("div[lang]")];
const shown = texts.find((text) => navigator.language.startsWith(text.lang)) ?? texts[0];
for (const text of texts) text.hidden = text !== shown;
