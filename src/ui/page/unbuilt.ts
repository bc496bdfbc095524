import { nothing } from "lit-html";
import { toast } from "../../common/page/toast.ts";

/** Stands for a feature that isn't there yet: says so when the user asks for it, and shows nothing by itself. */
export const unbuilt = <Feature extends object>(name: string): Feature =>
  new Proxy({} as Feature, {
    get: (_, operation) => () => {
      if (String(operation).endsWith("View")) return nothing;
      if (/^is[A-Z]/.test(String(operation))) return false;
      if (String(operation).startsWith("current")) return [];
      if (/^(init|poll|stop)[A-Z]/.test(String(operation))) return Promise.resolve(); // nobody asked for it
      toast(`${name}还在制作中`);
      return Promise.resolve();
    },
  });
