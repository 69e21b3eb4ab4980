// A page holds English and Japanese, and shows the one that the browser asks for.
if (navigator.language.startsWith("ja")) for (const text of document.querySelectorAll("div[lang]")) text.hidden = text.lang !== "ja";
