import { createHash, randomBytes, randomInt, randomUUID, scrypt, timingSafeEqual } from "node:crypto";
import { readFile } from "node:fs/promises";
import path from "node:path";
import { promisify } from "node:util";
import { missingIs } from "../../src/common/error-message.ts";
import { lockFile, save } from "../../src/common/save.ts";
import { Refusal } from "./http.ts";

export interface User {
  readonly id: string;
  readonly username: string;
  readonly email?: string;
  readonly roles: readonly string[];
}

interface StoredUser extends User {
  password: { readonly salt: string; readonly hash: string };
}

export interface Session {
  readonly userId: string;
  readonly csrf: string;
  readonly expires: number;
  /** The account has signed in elsewhere since; the cookie stays known so that its client can be told why. */
  replaced?: true;
}

interface Stored {
  readonly users: StoredUser[];
  readonly sessions: Record<string, Session>;
}

const SESSION_MS = 30 * 24 * 3_600_000;
const CODE_MS = 10 * 60_000;
const LINK_MS = 30 * 60_000;
const CODE_TRIES = 5;

const stretch = promisify<string, Buffer, number, Buffer>(scrypt);
const digest = (token: string) => createHash("sha256").update(token).digest("hex");
const isEmail = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text) && text.length <= 254;

async function hashPassword(password: string): Promise<StoredUser["password"]> {
  const salt = randomBytes(16);
  return { salt: salt.toString("hex"), hash: (await stretch(password, salt, 64)).toString("hex") };
}

async function isPassword(password: string, stored: StoredUser["password"]): Promise<boolean> {
  const hash = await stretch(password, Buffer.from(stored.salt, "hex"), 64);
  return timingSafeEqual(hash, Buffer.from(stored.hash, "hex"));
}

function checkNewPassword(password: string, confirmed: string): void {
  if (password.length < 10 || password.length > 128) throw new Refusal(400, "密码长度应为 10 到 128 个字符");
  if (password !== confirmed) throw new Refusal(400, "两次密码不一致");
}

/** The accounts of this server with their sessions, kept in one file; sent codes and links live in memory. */
export class Accounts {
  readonly #codes = new Map<string, { code: string; expires: number; tries: number }>();
  readonly #links = new Map<string, { userId: string; expires: number }>();
  readonly #file: string;
  readonly #stored: Stored;
  readonly #now: () => number;

  private constructor(file: string, stored: Stored, now: () => number) {
    this.#file = file;
    this.#stored = stored;
    this.#now = now;
  }

  static async open(folder: string, now: () => number = Date.now): Promise<Accounts> {
    const file = path.join(folder, "accounts.json");
    const text = await readFile(file, "utf8").catch(missingIs(undefined));
    return new Accounts(file, text ? (JSON.parse(text) as Stored) : { users: [], sessions: {} }, now);
  }

  /** Finds an account by its address or user name, as people type it. */
  find(name: string): User | undefined {
    return this.#find(name);
  }

  /** A new code that proves who reads the mail of this address. */
  emailCode(email: string): string {
    if (!isEmail(email)) throw new Refusal(400, "请填写有效邮箱");
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    this.#codes.set(email.toLowerCase(), { code, expires: this.#now() + CODE_MS, tries: 0 });
    return code;
  }

  async register(email: string, code: string, password: string, confirmed: string): Promise<User> {
    checkNewPassword(password, confirmed);
    const sent = this.#codes.get(email.toLowerCase());
    if (!sent || sent.expires < this.#now() || ++sent.tries > CODE_TRIES)
      throw new Refusal(400, "邮箱验证码已失效，请重新发送");
    if (sent.code !== code.trim()) throw new Refusal(400, "邮箱验证码不正确");
    if (this.#find(email)) throw new Refusal(409, "该邮箱已注册，请直接登录");
    this.#codes.delete(email.toLowerCase());
    return this.#add({ email, username: email, roles: ["user"] }, password);
  }

  /** Makes the account of a test run, or gives it a new password, since the old one is stored nowhere. */
  async seed(email: string, password: string): Promise<void> {
    const user = this.#find(email);
    if (!user) await this.#add({ email, username: email, roles: ["user"] }, password);
    else {
      user.password = await hashPassword(password);
      await this.#save();
    }
  }

  /** Opens a session and ends the account's others: one client at a time. Answers the cookie's token. */
  async signIn(name: string, password: string): Promise<{ token: string; maxAge: number }> {
    const user = this.#find(name);
    const known = user?.password ?? { salt: "00".repeat(16), hash: "00".repeat(64) };
    if (!(await isPassword(password, known)) || !user) throw new Refusal(401, "账户或密码不正确");
    const now = this.#now();
    for (const [key, session] of Object.entries(this.#stored.sessions))
      if (session.expires < now) delete this.#stored.sessions[key];
      else if (session.userId === user.id) session.replaced = true;
    const token = randomBytes(32).toString("hex");
    this.#stored.sessions[digest(token)] = {
      userId: user.id,
      csrf: randomBytes(24).toString("hex"),
      expires: now + SESSION_MS,
    };
    await this.#save();
    return { token, maxAge: SESSION_MS / 1000 };
  }

  /** Who holds this cookie; refuses one that is unknown, too old or replaced by a sign-in elsewhere. */
  session(token: string): { user: User; csrf: string } {
    const session = this.#stored.sessions[digest(token)];
    const user = this.#stored.users.find(({ id }) => id === session?.userId);
    if (!session || !user || session.expires < this.#now()) throw new Refusal(401, "请先登录");
    if (session.replaced)
      throw new Refusal(401, "账号已在其他设备登录，当前客户端已自动退出", "SESSION_REPLACED");
    const { id, username, email, roles } = user;
    return { user: { id, username, ...(email ? { email } : {}), roles }, csrf: session.csrf };
  }

  async signOut(token: string): Promise<void> {
    delete this.#stored.sessions[digest(token)];
    await this.#save();
  }

  /** A token for the link that lets this account choose a new password. */
  recoveryToken(userId: string): string {
    const token = randomBytes(24).toString("hex");
    this.#links.set(token, { userId, expires: this.#now() + LINK_MS });
    return token;
  }

  isRecoveryToken(token: string): boolean {
    return (this.#links.get(token)?.expires ?? 0) > this.#now();
  }

  /** Sets the new password and ends every session of the account. */
  async recover(token: string, password: string, confirmed: string): Promise<void> {
    checkNewPassword(password, confirmed);
    const user = this.#stored.users.find(({ id }) => id === this.#links.get(token)?.userId);
    if (!user || !this.isRecoveryToken(token)) throw new Refusal(400, "链接已失效，请重新找回密码");
    this.#links.delete(token);
    user.password = await hashPassword(password);
    for (const [key, session] of Object.entries(this.#stored.sessions))
      if (session.userId === user.id) delete this.#stored.sessions[key];
    await this.#save();
  }

  #find(name: string): StoredUser | undefined {
    const wanted = name.trim().toLowerCase();
    return this.#stored.users.find(
      ({ email, username }) => email?.toLowerCase() === wanted || username.toLowerCase() === wanted,
    );
  }

  async #add(about: Omit<User, "id">, password: string): Promise<User> {
    const user = { id: randomUUID(), ...about, password: await hashPassword(password) };
    if (this.#find(about.username)) throw new Refusal(409, "该邮箱已注册，请直接登录"); // a second request was faster
    this.#stored.users.push(user);
    await this.#save();
    return user;
  }

  /** One write after another: the last one holds the latest. */
  #save(): Promise<void> {
    return lockFile(this.#file, () => save(this.#file, this.#stored));
  }
}
