import { memo } from "react";
import page from "./global/01-page.css?inline";
import modals from "./global/02-modals.css?inline";
import cards from "./global/03-cards.css?inline";
import controls from "./global/04-controls.css?inline";
import lists from "./global/05-lists.css?inline";

const STYLES = `@layer global {\n${[page, modals, cards, controls, lists].join("\n")}\n}`;

/** The classes that screens use by name. The root renders them once, before everything else. */
export const GlobalStyles = memo(function GlobalStyles() {
  return <style>{STYLES}</style>;
});
